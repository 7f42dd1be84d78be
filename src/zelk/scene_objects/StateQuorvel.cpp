#include "zelk/scene_objects/StateQuorvel.h"

#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "zelk/scene_objects/StateMachineData.h"

namespace Zelk {

const Type<StateQuorvelBase> StateQuorvelBase::type{
    "Zelk::StateQuorvelBase", Component::type, {{"states", &StateQuorvelBase::states}}};

void StateQuorvelBase::RegisterState(const Ref<MState>& state) {
    // The scene owns the state; the machine keeps its memory until it lets go.
    auto letGo = [pin = Pin<Component>(state.Get())](State*) mutable { pin = {}; };
    machine->RegisterState(std::shared_ptr<State>(state.Get(), std::move(letGo)));
}

Task<> StateQuorvelBase::InitializeAsync() {
    // A second call goes on where the first one failed.
    const auto& known = machine->GetStates();
    for (const std::shared_ptr<State>& state : states)
        if (!state)
            Log::Error("A state is missing in the list of " + NameInLog() + ".");
        else if (std::ranges::find(known, state) == known.end())
            machine->RegisterState(state);
    return machine->InitializeAsync(this);
}

void StateQuorvelBase::Run(void (StateMachine::*step)()) {
    machine->TakeFailedState();  // Of a request that has told its caller.
    try {
        (machine.get()->*step)();
    } catch (...) {
        std::string failed = machine->TakeFailedState();
        Log::Exception(std::current_exception(), failed.empty() ? NameInLog() : failed);
    }
}

StateMachine::SerializeData StateQuorvelBase::Serialize() const { return machine->Serialize(); }

const Type<StateQuorvelBase::MState> StateQuorvelBase::MState::type{
    "Zelk::MState",
    Component::type,
    {{"serializeKeyword", &MState::serializeKeyword}, {"actives", &MState::actives}}};

void StateQuorvelBase::MState::Switch(bool on) {
    if (Exists()) SetEnabled(on);
}

}  // namespace Zelk
