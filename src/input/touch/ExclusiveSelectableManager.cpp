#include "input/touch/ExclusiveSelectableManager.h"

#include "core/objects/SingletonUtil.h"
#include "engine/ui/controls/Selectable.h"

namespace Zelk {

const Type<ExclusiveSelectableManager> ExclusiveSelectableManager::type{"Zelk::ExclusiveSelectableManager",
                                                                        Component::type};

const Ref<ExclusiveSelectableManager>& ExclusiveSelectableManager::Instance() {
    return SingletonUtil::Require<ExclusiveSelectableManager>();
}

void ExclusiveSelectableManager::Actuate() {
    disableLists.push_back(BehaviourDisablerList::GetComponentsInScene<Selectable>());
}

}  // namespace Zelk
