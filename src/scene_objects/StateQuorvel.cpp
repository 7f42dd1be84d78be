/*
 * Registers the listed states with the machine, in their order, before the machine is initialized
 * with this component.
 */
#include "scene_objects/StateQuorvel.h"

namespace Zelk {

const Type<StateQuorvelBase> StateQuorvelBase::type{
    "Zelk::StateQuorvelBase", Component::type, {{"states", &StateQuorvelBase::states}}};

Task<> StateQuorvelBase::InitializeAsync() {
    for (const std::shared_ptr<State>& state : states) machine->RegisterState(state);
    return machine->InitializeAsync(this);
}

}  // namespace Zelk
