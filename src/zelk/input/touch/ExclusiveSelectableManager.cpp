/*
 * Disables the Selectables of the scene on request and releases them in the next late update.
 * Calls made before then each add a list, and all lists are cleared together.
 */
#include "zelk/input/touch/ExclusiveSelectableManager.h"

#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<ExclusiveSelectableManager> ExclusiveSelectableManager::type{"Zelk::ExclusiveSelectableManager",
                                                                        Component::type};

const Ref<ExclusiveSelectableManager>& ExclusiveSelectableManager::Instance() {
    return SingletonUtil::Require<ExclusiveSelectableManager>();
}

void ExclusiveSelectableManager::Actuate() {
    Ref<EventSystem> system = EventSystem::Current();
    // Only the first call notes the selection; by a later one the disabling may already have
    // changed it.
    if (disableLists.empty()) selected = system ? system->Selected() : nullptr;
    disableLists.push_back(BehaviourDisablerList::GetComponentsInScene<Selectable>());
}

void ExclusiveSelectableManager::OnLateUpdate() {
    if (disableLists.empty()) return;
    disableLists.clear();
    // A gamepad goes on from where it was.
    Ref<EventSystem> system = EventSystem::Current();
    // A selection made in the meantime is kept.
    if (selected && system && !system->Selected()) system->SetSelected(selected);
}

}  // namespace Zelk
