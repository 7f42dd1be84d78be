#pragma once

#include "engine/scene/Transform.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk::Detail {

inline ObjectList ListOf(const Ref<SceneObject>& object) {
    ObjectList list = ListPool<Ref<SceneObject>>::Rent();
    list->push_back(object);
    return list;
}

/// Visits all children, then what is below the last of them that has children, and so on, until the function
/// answers true.
template <class Visit>
bool ForEachBelow(const Transform& top, Visit visit) {
    auto open = ListPool<const Transform*>::Rent();
    open->push_back(&top);
    while (!open->empty()) {
        const Transform* at = open->back();
        open->pop_back();
        for (const Transform* child : at->Children()) {
            if (visit(*child)) return true;
            if (child->ChildCount() > 0) open->push_back(child);
        }
    }
    return false;
}

}  // namespace Zelk::Detail
