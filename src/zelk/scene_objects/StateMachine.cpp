/*
 * Carries out changes to a stack of states and keeps the machine consistent when a state throws.
 * Requests reach Op, which runs them at once or queues them; ExecuteOperation works the queue off
 * in Start and at the end of Update. Push, Pop and Replace tell the states through Tell and gather
 * errors, so the stack reaches its new shape before an error goes on to the caller. Dispose leaves
 * the stacked states, finishes the registered ones and lets go of them.
 */
#include "zelk/scene_objects/StateMachine.h"

#include "engine/base/FirstError.h"
#include "engine/base/Log.h"
#include "zelk/save_data/values/ParameterDictionary.h"
#include "zelk/scene_objects/StateMachineData.h"

namespace Zelk {

// Requests and queries.

void IStateMachine::PushState(State& state) {
    StateMachine& machine = GetStateMachine();
    // The change may wait in the queue, so it shares ownership of the state. The machine needs
    // only a reference, since the queue is its own member.
    machine.Op([&machine, pushed = state.shared_from_this()] { machine.Push(pushed); });
}

void IStateMachine::PopState() {
    StateMachine& machine = GetStateMachine();
    machine.Op([&machine] { machine.Pop(); });
}

void IStateMachine::ReplaceState(State& state) {
    StateMachine& machine = GetStateMachine();
    machine.Op([&machine, next = state.shared_from_this()] { machine.Replace(next); });
}

void IStateMachine::EnableState(bool enable, State& state) {
    StateMachine& machine = GetStateMachine();
    machine.Op([&machine, enable, changed = state.shared_from_this()] {
        // The stack, prevState and the update count stay untouched, so a state enabled this way is
        // not the current one and gets no Update from the machine.
        machine.Tell(changed, enable ? &State::Enter : &State::Leave);
    });
}

bool IStateMachine::HasEnded() const { return GetStateMachine().isDisposed; }

State* IStateMachine::CurrentState() const {
    const auto& stack = GetStateMachine().stateStack;
    return stack.empty() ? nullptr : stack.back().get();
}
State* IStateMachine::PrevState() const { return GetStateMachine().prevState.get(); }
State* IStateMachine::NextState() const { return GetStateMachine().nextState.get(); }
IParameterDictionary& IStateMachine::Params() const {
    std::shared_ptr<IParameterDictionary>& parameters = GetStateMachine().parameters;
    if (!parameters) parameters = std::make_shared<ParameterDictionary>();
    return *parameters;
}
int IStateMachine::StackedStateCount() const { return int(GetStateMachine().stateStack.size()); }

bool IStateMachine::Is(const State* state, const std::type_info& type) {
    // Compares the exact class of the object; a state of a derived class does not match.
    return state && typeid(*state) == type;
}

State& IStateMachine::GetState(const std::type_info& type) const {
    if (State* state = TryGetState(type)) return *state;
    throw InvalidOperationError("Nothing State Class : " + State::ShortName(type));
}

State* IStateMachine::TryGetState(const std::type_info& type) const {
    const StateMachine& machine = GetStateMachine();
    // The test comes before the decrement, so the unsigned index cannot wrap: three keys are
    // visited as 2, 1, 0.
    for (std::size_t i = machine.keys.size(); i-- > 0;)
        if (machine.keys[i] == type) return machine.states[i].get();
    return nullptr;
}

// Registration.

void StateMachine::Register(std::type_index key, const StatePointer& state,
                            std::string_view serializeKeyword) {
    if (!serializeKeyword.empty()) state->SetSerializeKeyword(serializeKeyword);
    // TryGetState pairs the two lists by index, so they must grow and be cleared together.
    states.push_back(state);
    keys.push_back(key);
}

void StateMachine::RegisterState(const StatePointer& state, std::string_view serializeKeyword) {
    const State& registered = *state;
    Register(typeid(registered), state, serializeKeyword);
}

static std::shared_ptr<State> MakeState(const TypeInfo& type) {
    return std::static_pointer_cast<State>(type.CreateShared());
}

void StateMachine::RegisterState(const TypeInfo& type, std::string_view serializeKeyword) {
    RegisterState(MakeState(type), serializeKeyword);
}

void StateMachine::RegisterFieldStates(const TypeInfo& type, void* instance) {
    for (const Member* member : type.AllMembers()) {
        const void* field = member->TryGetAddress(instance);
        if (!field || member->IsMethod() || !member->GetValueType().share) continue;
        const TypeInfo& declared = *member->GetValueType().described();
        if (!declared.Is(State::type)) continue;
        auto state = std::static_pointer_cast<State>(member->GetValueType().share(field));
        // The key is the declared class, even when the field holds an object of a derived one, so
        // the state is looked up by the type of the field.
        Register(declared.RunTimeType(), state ? state : MakeState(declared), {});
    }
}

void StateMachine::RegisterNestedTypeStates(const TypeInfo& type) {
    std::string space = type.FullName();
    for (const TypeInfo* each : TypeInfo::All())
        if (each->Namespace() == space && each->Is(State::type)) RegisterState(*each);
}

// Changes.

void StateMachine::Op(Function<void()> change) {
    if (isDisposed) return;
    // Before Start a request is queued even with frame timing off. A change run here throws to
    // whoever requested it, a queued one to the caller of Start or Update.
    if (isStarted && !frameTimingChangeState)
        change();
    else
        operations.push_back(std::move(change));
}

void StateMachine::ExecuteOperation() {
    // Changes that a state queues meanwhile are done in the same pass, behind those already
    // waiting: if A of {A, B} queues C, the order is A, B, C.
    while (!operations.empty()) {
        // Out of the list first: one that fails is not repeated, and those behind it come next time.
        Function<void()> change = std::move(operations.front());
        operations.erase(operations.begin());
        change();
    }
}

void StateMachine::Tell(const StatePointer& state, void (State::*step)()) {
    try {
        (state.get()->*step)();
    } catch (...) {
        // An earlier name is kept: when a state's step runs another change directly and that one
        // fails, the inner state has been noted first.
        if (failedState.empty()) failedState = state->NameInLog();
        throw;
    }
}

StateMachine::StatePointer StateMachine::BelowTop() const {
    return stateStack.size() > 1 ? stateStack[stateStack.size() - 2] : nullptr;
}

void StateMachine::LeaveTop(const StatePointer& next) {
    StatePointer top = stateStack.back();
    // Off the stack before Leave runs, so that a throwing Leave cannot keep it there; the loop in
    // Dispose relies on this to end. CurrentState already gives the state below during Leave.
    stateStack.pop_back();
    updatesSinceChange = 0;
    // Set only while the top leaves, so that its Leave can see what follows; it is reset even when
    // Leave throws.
    nextState = next;
    FirstError error;
    error.Try([&] { Tell(top, &State::Leave); });
    nextState = nullptr;
    Remember(top);
    error.Rethrow();
}

void StateMachine::Remember(const StatePointer& left) {
    // A machine that was disposed meanwhile holds no state any more.
    if (!states.empty()) prevState = left;
}

void StateMachine::EnterOnTop(const StatePointer& state) {
    // The Pause or Leave before this may have disposed the machine, whose stack must then stay
    // empty.
    if (isDisposed) return;
    updatesSinceChange = 0;
    stateStack.push_back(state);
    Tell(state, &State::Enter);
}

// Each change is finished, whatever its states throw on the way: no machine is left without a state.

void StateMachine::Push(const StatePointer& state) {
    FirstError errors;
    if (!stateStack.empty()) {
        StatePointer top = stateStack.back();
        errors.Try([&] { Tell(top, &State::Pause); });
        Remember(top);
    }
    errors.Try([&] { EnterOnTop(state); });
    errors.Rethrow();
}

void StateMachine::Pop() {
    if (stateStack.empty()) return;
    FirstError errors;
    errors.Try([&] { LeaveTop(BelowTop()); });
    // The top is read after the leaving, and the copy keeps it alive should its Resume change the
    // stack.
    if (!stateStack.empty()) errors.Try([&, top = stateStack.back()] { Tell(top, &State::Resume); });
    errors.Rethrow();
}

// With A below B, replacing by C runs C's PreEnter, B's Leave and C's Enter. A stays below and is
// neither resumed nor paused.
void StateMachine::Replace(const StatePointer& state) {
    FirstError errors;
    errors.Try([&] { Tell(state, &State::PreEnter); });
    if (!stateStack.empty()) errors.Try([&] { LeaveTop(state); });
    errors.Try([&] { EnterOnTop(state); });
    errors.Rethrow();
}

void StateMachine::PopStateDirect() { Pop(); }

void StateMachine::ClearStackedState() {
    // The count is taken once because queued pops do not shrink the stack during the loop. A pop
    // that finds the stack empty does nothing.
    for (int left = StackedStateCount(); left > 0; left--) PopState();
}

// What lasts longer than the machine.

const Type<StateMachine::SerializeData> StateMachine::SerializeData::type{
    "Zelk::StateMachine.SerializeData",
    {{"stateList", &SerializeData::stateList}, {"stateStack", &SerializeData::stateStack}}};

const Type<StateMachine::SerializeData::SerializeStateData>
    StateMachine::SerializeData::SerializeStateData::type{
        "Zelk::StateMachine.SerializeStateData",
        {{"keyword", &SerializeStateData::keyword},
         {"data", &SerializeStateData::DataAsText, &SerializeStateData::SetDataFromText}}};

// A state without data is missing from stateList, but its keyword still goes into stateStack if it
// is stacked.
StateMachine::SerializeData StateMachine::Serialize() const {
    SerializeData saved;
    for (const StatePointer& state : states)
        if (SaveRawData data = state->OnSerialize(); !data.IsEmpty())
            saved.stateList.push_back({state->SerializeKeyword(), std::move(data)});
    for (const StatePointer& state : stateStack) saved.stateStack.push_back(state->SerializeKeyword());
    return saved;
}

// The data is handed over before the pushes are requested, so each state has it when it is
// entered. Pushing from the bottom up enters and pauses the lower states on the way. Keywords
// without a registered state are passed over.
void StateMachine::Deserialize(const SerializeData& data) {
    ClearStackedState();
    for (const auto& [keyword, stateData] : data.stateList)
        if (State* state = FindState(keyword); state && !stateData.IsEmpty()) state->OnDeserialize(stateData);
    for (const std::string& keyword : data.stateStack)
        if (State* state = FindState(keyword)) PushState(*state);
}

State* StateMachine::FindState(std::string_view serializeKeyword) const {
    // Of several states with one keyword the first registered is found, unlike the search by
    // class, which starts at the end.
    auto found = std::ranges::find(states, serializeKeyword, &State::SerializeKeyword);
    return found == states.end() ? nullptr : found->get();
}

// Life.

Task<> StateMachine::InitializeAsync(Ref<Object> parent, bool async) {
    if (isInitialized) co_return;
    // An index and a fresh size each round, because states may be registered while this waits;
    // they are then prepared too. The copied pointer holds the state across the wait.
    for (std::size_t i = 0; i < states.size(); i++) {
        StatePointer state = states[i];
        try {
            co_await state->InitializeAsync(parent, shared_from_this(), async);
        } catch (const OperationCancelled&) {
            throw;
        } catch (...) {
            // isInitialized stays false, so another call runs through the list again from the
            // first state.
            Log::Exception(std::current_exception(), "Preparing " + state->NameInLog());
            co_return;
        }
    }
    isInitialized = true;
}

void StateMachine::Start() {
    // isStarted is still false here, so requests made by states being entered join the queue
    // instead of running inside the current change.
    ExecuteOperation();
    isStarted = true;
}

void StateMachine::Update() {
    updatesSinceChange++;
    FirstError errors;
    // A change sets the count to 0; the next Update makes it 1 and is skipped, the one after makes
    // it 2 and reaches the state.
    if (updatesSinceChange >= 2 && !stateStack.empty())
        errors.Try([&, top = stateStack.back()] { Tell(top, &State::Update); });
    // A state that fails in every update can still be left.
    errors.Try([this] { ExecuteOperation(); });
    errors.Rethrow();
}

void StateMachine::Dispose() {
    // The flag is set first: a Dispose called from within a state returns here, and Op drops what
    // the leaving states request.
    if (std::exchange(isDisposed, true)) return;
    operations.clear();
    FirstError errors;
    while (!stateStack.empty()) errors.Try([this] { LeaveTop(BelowTop()); });
    for (const StatePointer& state : states) errors.Try([&] { Tell(state, &State::Finish); });
    errors.Try([this] { onDestroy.Push(); });
    onDestroy.Complete();
    // States that are components would keep their scene object, which may be that of the machine's host.
    states.clear();
    keys.clear();
    // LeaveTop has set it again while the stack was emptied.
    prevState = nullptr;
    errors.Rethrow();
}

StateMachine::~StateMachine() {
    // Dispose can rethrow a state's error, and an exception that leaves a destructor ends the
    // program.
    Log::Guard("Disposing a state machine", [this] { Dispose(); });
}

}  // namespace Zelk
