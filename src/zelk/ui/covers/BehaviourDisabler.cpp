#include "zelk/ui/covers/BehaviourDisabler.h"

#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<BehaviourDisabler> BehaviourDisabler::type{"Zelk::BehaviourDisabler", Object::type};

const Ref<BehaviourDisabler>& BehaviourDisabler::Instance() {
    return SingletonUtil::Require<BehaviourDisabler>();
}

bool BehaviourDisabler::Add(const Ref<Component>& behaviour) {
    if (!behaviour || (!behaviour->IsEnabled() && !behaviours.ContainsKey(behaviour))) return false;
    behaviours.Access(behaviour)++;
    behaviour->SetEnabled(false);
    if (behaviours.Count() > nextTidying) {
        for ([[maybe_unused]] const auto& each : behaviours) continue;  // Drops what has been destroyed.
        nextTidying = std::max(2 * behaviours.Count(), many);
    }
    return true;
}

void BehaviourDisabler::Remove(const Ref<Component>& behaviour) {
    int* count = behaviours.TryGetValue(behaviour);
    if (!behaviour || !count || --*count > 0) return;
    behaviours.Remove(behaviour);
    behaviour->SetEnabled(true);
}

void BehaviourDisablerList::Add(const Ref<Component>& behaviour) {
    // When the program quits, things stay as they are.
    const Ref<BehaviourDisabler>& disabler = BehaviourDisabler::Instance();
    if (disabler && disabler->Add(behaviour)) behaviours.push_back(behaviour);
}

void BehaviourDisablerList::Dispose() {
    // While managers are released there is nobody left to ask.
    Ref<BehaviourDisabler> disabler = SingletonUtil::TryGet<BehaviourDisabler>();
    for (const Ref<Component>& behaviour : std::exchange(behaviours, {}))
        if (disabler) disabler->Remove(behaviour);
}

}  // namespace Zelk
