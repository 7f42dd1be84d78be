#pragma once

#include "engine/scene/Component.h"
#include "zelk/scene_objects/StateMachine.h"

namespace Zelk {

/// The component behind a screen or a scene: it hosts a state machine, whose requests and queries are its
/// own. Controllers derive from StateQuorvel<Controller>:
///
///     void Depot::OnStart() {
///         StateQuorvel::OnStart();
///         BindProperties(this);
///         RegisterState<Idle>();
///         RegisterState<Loading>();
///         AsyncForget(this, [this] { return Open(); });
///     }
///     Task<> Depot::Open() {
///         co_await InitializeAsync();
///         ReplaceState<Idle>();
///     }
///
/// A controller that overrides OnStart, OnUpdate or OnDestroy calls these ones, too. samples/LevelCrossing is
/// a whole one to look at and play with.
class StateQuorvelBase : public Component, public IStateMachine {
public:
    static const Type<StateQuorvelBase> type;
    class MState;

    template <class T>
    void RegisterState() {
        machine->RegisterState<T>();
    }
    void RegisterState(const Ref<MState>& state);
    void RegisterState(const TypeInfo& stateType) { machine->RegisterState(stateType); }
    /// The states in the fields that the controller describes.
    void RegisterFieldStates() { machine->RegisterFieldStates(GetType(), this); }
    /// The states that are described as members of the controller's class.
    void RegisterNestedTypeStates() { machine->RegisterNestedTypeStates(GetType()); }
    /// Registers the states that scene files give, and prepares all.
    Task<> InitializeAsync();

    template <class Before, class After, class T>
    void RegisterPushTransition(const Observable<T>& signal) {
        machine->RegisterPushTransition<Before, After>(signal);
    }
    template <class Before, class After, class T>
    void RegisterReplaceTransition(const Observable<T>& signal) {
        machine->RegisterReplaceTransition<Before, After>(signal);
    }
    template <class Before, class T>
    void RegisterPopTransition(const Observable<T>& signal) {
        machine->RegisterPopTransition<Before>(signal);
    }

    void ClearStackedState() { machine->ClearStackedState(); }
    void SetFrameTimingChangeState(bool isQueued) { machine->SetFrameTimingChangeState(isQueued); }
    // With StateMachineData.h.
    StateMachine::SerializeData Serialize() const;
    void Deserialize(const StateMachine::SerializeData& data) { machine->Deserialize(data); }

protected:
    StateQuorvelBase() = default;
    void OnStart() override { Run(&StateMachine::Start); }
    void OnUpdate() override { Run(&StateMachine::Update); }
    void OnDestroy() override { Run(&StateMachine::Dispose); }
    StateMachine& GetStateMachine() const override { return *machine; }

private:
    /// Errors are logged with the name of the state that has failed.
    void Run(void (StateMachine::*step)());

    std::vector<std::shared_ptr<State>> states;  // Saved.
    std::shared_ptr<StateMachine> machine = std::make_shared<StateMachine>();
};

/// A state that is a component, enabled while it is active; so let it begin disabled. The names of the
/// moments mean the state's streams here, not the callbacks of components.
class StateQuorvelBase::MState : public Component, public State {
public:
    static const Type<MState> type;

    bool Enabled() const override { return IsEnabled(); }
    using Component::GetLifetime;
    using State::OnDisable;
    using State::OnEnable;
    using State::OnPause;
    using State::OnUpdate;
    std::string NameInLog() const override { return Component::NameInLog(); }

protected:
    MState() = default;

private:
    void Switch(bool on) override;
    Function<bool()> WrapFunc() const override { return nullptr; }
};

Ref<SceneObject> Parent(const ObjectOrComponent& object);

template <class T>
class StateQuorvel : public StateQuorvelBase {
    template <class Base>
    class WithParent : public Base {
    protected:
        /// The controller. Null when the machine belongs to one of another class.
        Ref<T> Parent() const { return Ref<T>(dynamic_cast<T*>(this->OuterObject().Get())); }
        /// The free function, which the other would hide.
        static Ref<SceneObject> Parent(const ObjectOrComponent& object) { return Zelk::Parent(object); }
    };

public:
    /// A state that knows its controller.
    class State : public WithParent<Zelk::State> {};
    class MState : public WithParent<StateQuorvelBase::MState> {};
};

}  // namespace Zelk
