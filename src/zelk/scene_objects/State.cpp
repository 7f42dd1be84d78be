#include "zelk/scene_objects/State.h"

#include "engine/base/Demangle.h"
#include "engine/base/FirstError.h"
#include "engine/base/Time.h"
#include "zelk/core/numbers/Guid.h"
#include "zelk/save_data/boxes/SaveRawData.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/SetActiveCountRef.h"
#include "zelk/scene_objects/StateMachine.h"

namespace Zelk {

const Type<State> State::type{"Zelk::State",
                              {{"serializeKeyword", &State::serializeKeyword}, {"actives", &State::actives}}};

struct State::Transition {
    Observable<> signal;
    Function<void()> action;
    SubjectKind end;
    Subscription listening;  // While the state is active.
};

std::string State::ShortName(const std::type_info& type) {
    if (const TypeInfo* described = TypeInfo::TryFind(type)) return described->Name();
    std::string name = Demangle(type.name());
    return name.substr(name.rfind(':') + 1);
}

State::State() : serializeKeyword(NewGuid()) {}

std::string State::NameInLog() const {
    return ShortName(typeid(*this)) + (outerObject ? " of " + outerObject->NameInLog() : "");
}

double State::ScaledTime() const { return Time::Now() - scaledStartTime; }
double State::UnscaledTime() const { return Time::UnscaledNow() - unscaledStartTime; }

StateMachine& State::GetStateMachine() const {
    if (std::shared_ptr<StateMachine> machine = stateMachine.lock()) return *machine;
    if (!isInitialized) throw InvalidOperationError("The state belongs to no machine.");
    // The machine has gone. This one forgets what is asked of it, too.
    static const std::shared_ptr<StateMachine> ended = [] {
        auto machine = std::make_shared<StateMachine>();
        machine->Dispose();
        return machine;
    }();
    return *ended;
}

Observable<> State::MachineEnd() const { return GetStateMachine().OnDestroy(); }
Function<bool()> State::WrapFunc() const { return GetStateMachine().WrapFunc(); }

// What the machine does.

Task<> State::InitializeAsync(Ref<Object> parent, std::shared_ptr<StateMachine> machine, bool async) {
    if (std::exchange(isInitialized, true)) co_return;
    outerObject = parent;
    stateMachine = machine;
    for (const Ref<SceneObject>& object : ToListPool(actives))
        if (object) BindActive(object);
    phase = SubjectKind::OnInitialize;
    OnInitialize();
    Task<> preparing = OnInitializeAsync();
    if (async) co_await preparing;
}

void State::Enter() {
    scaledStartTime = Time::Now();
    unscaledStartTime = Time::UnscaledNow();
    isEntered = true;
    FirstError errors;
    errors.Try([this] { TurnOn(); });
    // A handler may have had the state left again.
    if (isEntered) errors.Try([this] { Fire(SubjectKind::OnEnter); });
    errors.Rethrow();
}

void State::Leave() {
    isEntered = false;
    Change(&State::TurnOff, SubjectKind::OnLeave);
}

void State::Change(void (State::*activity)(), SubjectKind event) {
    FirstError errors;
    errors.Try([&] { (this->*activity)(); });
    errors.Try([&] { Fire(event); });
    errors.Rethrow();
}

void State::Update() {
    if (active.Get()) Fire(SubjectKind::OnUpdate);
}

void State::Finish() {
    FirstError errors;
    errors.Try([this] { Fire(SubjectKind::OnFinalize); });
    errors.Try([this] { active.Dispose(); });
    for (const Subject<>& subject : subjects) errors.Try([&] { subject.Complete(); });
    transitions.clear();
    errors.Try([this] { lifetime.End(); });
    errors.Rethrow();
}

void State::TurnOn() {
    if (Enabled()) return;
    Switch(true);
    FirstError errors;
    errors.Try([this] { active.Set(true); });
    for (std::size_t i = 0; i < transitions.size(); i++) errors.Try([&] { Listen(transitions[i]); });
    if (Enabled()) errors.Try([this] { Fire(SubjectKind::OnEnable); });
    errors.Rethrow();
}

void State::TurnOff() {
    if (!Enabled()) return;
    Switch(false);
    FirstError errors;
    errors.Try([this] { active.Set(false); });
    for (const auto& transition : ToListPool(transitions)) transition->listening.End();
    errors.Try([this] { Fire(SubjectKind::OnDisable); });
    errors.Rethrow();
}

void State::Fire(SubjectKind kind) {
    phase = kind;
    std::erase_if(transitions, [kind](const auto& transition) { return transition->end == kind; });
    subjects[int(kind)].Push();
}

State::SubjectKind State::PhaseEnd() const {
    switch (phase) {
        case SubjectKind::OnEnter:
            return SubjectKind::OnLeave;
        case SubjectKind::OnEnable:
            return SubjectKind::OnDisable;
        default:
            return SubjectKind::OnFinalize;
    }
}

SaveRawData State::OnSerialize() { return {}; }

// What a state arranges.

void State::AddTransition(Observable<> signal, Function<void()> action, SubjectKind end) {
    transitions.push_back(std::make_shared<Transition>(std::move(signal), std::move(action), end));
    Listen(transitions.back());
}

void State::Listen(const std::shared_ptr<Transition>& transition) {
    if (!Enabled()) return;
    // The first value may come at once, and may end the state's turn or the transition.
    std::shared_ptr<Transition> keep = transition;
    Subscription listening = keep->signal.Subscribe(keep->action);
    if (Enabled()) keep->listening = std::move(listening);
}

void State::StartAsync(const Observable<>& until, Function<Task<>()> step) {
    CancellationSource source;
    Subscription end = Merge(until, OnFinalize()).Subscribe([source] { source.Cancel(); });
    // What the function holds lasts as long as the task.
    StartTaskEndingWith(source.Token(), this, [end = std::move(end), step] { return step(); });
}

void State::OnEnableAsync(Function<Task<>()> step) {
    OnEnable().Subscribe(this, [this, step] {
        if (Enabled()) StartAsync(OnDisable(), step);
    });
}

void State::OnEnterAsync(Function<Task<>()> step) {
    OnEnter().Subscribe(this, [this, step] {
        if (isEntered) StartAsync(OnLeave(), step);
    });
}

std::shared_ptr<ControlToken<bool>> State::BindActive(const Ref<SceneObject>& object, bool visible) {
    // On for a moment before it follows the state: what has never been active is created now, not when the
    // state is entered.
    return RequireComponent<SetActiveCountRef>(object)->Register(visible)->SetEnabled()->BindTo(Active());
}

}  // namespace Zelk
