#pragma once

#include <typeindex>
#include <vector>

#include "zelk/scene_objects/State.h"

namespace Zelk {

/// Runs the states of one scene controller: a stack of them, whose top is the current one, and any number
/// beside it. Hosted by a StateQuorvelBase, which starts, updates and disposes it.
///
/// Push pauses the top and enters the new state; pop leaves the top and resumes the one below; replace leaves
/// the top and enters the new state. After each change one update is skipped.
class StateMachine final : public IStateMachine, public std::enable_shared_from_this<StateMachine> {
public:
    struct SerializeData;  // StateMachineData.h

    StateMachine() = default;
    StateMachine(const StateMachine&) = delete;
    ~StateMachine();

    // Registration, before InitializeAsync. Of several states of one class the last is the one that is found.
    template <class T>
    void RegisterState(std::string_view serializeKeyword = {}) {
        RegisterState(std::make_shared<T>(), serializeKeyword);
    }
    void RegisterState(const TypeInfo& type, std::string_view serializeKeyword = {});
    void RegisterState(const std::shared_ptr<State>& state, std::string_view serializeKeyword = {});
    /// The states that the class describes as members of shared_ptr type. For null ones a state is made,
    /// which only the machine knows.
    void RegisterFieldStates(const TypeInfo& type, void* instance);
    /// All states described as "Depot::Idle" for a class Depot, by name.
    void RegisterNestedTypeStates(const TypeInfo& type);
    const std::vector<std::shared_ptr<State>>& GetStates() const { return states; }

    template <class Before, class After, class T>
    void RegisterPushTransition(const Observable<T>& signal) {
        GetState<Before>().AddTransition(signal.Events(), [this] { PushState<After>(); });
    }
    template <class Before, class After, class T>
    void RegisterReplaceTransition(const Observable<T>& signal) {
        GetState<Before>().AddTransition(signal.Events(), [this] { ReplaceState<After>(); });
    }
    template <class Before, class T>
    void RegisterPopTransition(const Observable<T>& signal) {
        GetState<Before>().AddTransition(signal.Events(), [this] { PopState(); });
    }

    /// Prepares each state in turn. A failure is logged and leaves the rest as they are; the next call goes
    /// on. With `async` off it does not wait for what they do in OnInitializeAsync.
    Task<> InitializeAsync(Ref<Object> parent, bool async = true);
    /// The same for those who do not wait for it.
    void Initialize(const Ref<Object>& parent = nullptr) { InitializeAsync(parent).Forget(); }
    void Start();
    void Update();
    /// Leaves the stacked states from the top down, then destroys all. Later requests are ignored.
    void Dispose();
    /// Fires at the end of Dispose.
    Observable<> OnDestroy() const { return onDestroy; }
    /// The name of the state whose error Start, Update or Dispose has thrown; after that it is empty again.
    std::string TakeFailedState() { return std::exchange(failedState, {}); }

    /// False carries changes out inside the request, once the machine has started.
    void SetFrameTimingChangeState(bool isQueued) { frameTimingChangeState = isQueued; }
    /// Leaves the top state at once, whatever is queued.
    void PopStateDirect();
    void ClearStackedState();

    SerializeData Serialize() const;
    /// Hands the states their data at once, and requests the change to the stack that was.
    void Deserialize(const SerializeData& data);
    /// Null when no registered state has the keyword.
    State* FindState(std::string_view serializeKeyword) const;

    /// Without it, or while it answers true, values pass through the Wrap of the states.
    const Function<bool()>& WrapFunc() const { return wrapFunc; }
    void SetWrapFunc(Function<bool()> function) { wrapFunc = std::move(function); }

protected:
    StateMachine& GetStateMachine() const override { return const_cast<StateMachine&>(*this); }

private:
    friend class IStateMachine;
    using StatePointer = std::shared_ptr<State>;

    void Op(Function<void()> change);
    void ExecuteOperation();
    void Push(const StatePointer& state);
    void Pop();
    void Replace(const StatePointer& state);
    /// Has the state do something, and remembers its name when it fails.
    void Tell(const StatePointer& state, void (State::*step)());
    StatePointer BelowTop() const;
    /// Takes the top off the stack and leaves it.
    void LeaveTop(const StatePointer& next);
    void Remember(const StatePointer& left);
    void EnterOnTop(const StatePointer& state);
    void Register(std::type_index key, const StatePointer& state, std::string_view serializeKeyword);

    std::vector<StatePointer> stateStack;
    StatePointer prevState;
    StatePointer nextState;
    std::vector<StatePointer> states;   // In order of registration,
    std::vector<std::type_index> keys;  // each under the class that finds it.
    std::vector<Function<void()>> operations;
    int updatesSinceChange = 0;
    bool frameTimingChangeState = true;
    bool isStarted = false;
    bool isInitialized = false;
    bool isDisposed = false;
    std::string failedState;
    Function<bool()> wrapFunc;
    std::shared_ptr<IParameterDictionary> parameters;  // Made when first asked for.
    Subject<> onDestroy;
};

}  // namespace Zelk
