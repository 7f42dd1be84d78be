/*
 * Keeps on a parent object a list of children that must outlive it, and detaches them when the
 * parent is destroyed, before they would go down with it.
 */
#include "zelk/input/cameras/AutoChildSeparator.h"

#include <algorithm>

#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

const Type<AutoChildSeparator> AutoChildSeparator::type{
    "Zelk::AutoChildSeparator", Component::type, {}, {.onePerObject = true}};

Ref<AutoChildSeparator> AutoChildSeparator::Register(const Ref<SceneObject>& parent,
                                                     const Ref<SceneObject>& child) {
    Ref<AutoChildSeparator> separator = RequireComponent<AutoChildSeparator>(parent);
    if (std::ranges::find(separator->list, child) == separator->list.end()) separator->list.push_back(child);
    return separator;
}

void AutoChildSeparator::OnDestroy() {
    // A child may have died or moved to another parent since it was registered; such a one is left
    // alone.
    for (const Ref<SceneObject>& child : std::exchange(list, {}))
        if (child && child->GetTransform()->Parent() == GetTransform())
            child->GetTransform()->SetParent(nullptr);
}

}  // namespace Zelk
