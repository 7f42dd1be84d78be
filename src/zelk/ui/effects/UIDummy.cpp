/*
 * Builds a lookalike from a copy of the object, stripped down to its transform and graphics.
 * Value() makes it at first use and places it; Vanish() merely hides it, so the same copy serves
 * again.
 */
#include "zelk/ui/effects/UIDummy.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/Graphic.h"
#include "zelk/core/objects/InactiveGameObject.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/TransformExt.h"

namespace Zelk {

const Type<UIDummy> UIDummy::type{"Zelk::UIDummy", Component::type};

Ref<SceneObject> UIDummy::CreateDummy(const Ref<SceneObject>& original) {
    Ref<SceneObject> dummy = InactiveGameObject::InstantiateDeactivated(original);
    dummy->SetActive(false);
    for (const Ref<SceneObject>& child : ChildrenListPool(dummy)) DestroyNow(child);
    // Over a copy of the list, as DestroyNow() takes components out of the object meanwhile.
    for (const Ref<Component>& component : std::vector(dummy->Components()))
        if (!dynamic_cast<Transform*>(component.Get()) && !dynamic_cast<Graphic*>(component.Get()))
            DestroyNow(component);
    return dummy;
}

const Ref<SceneObject>& UIDummy::Value() {
    if (!value) value = CreateDummy(GetSceneObject());
    // One that is out already is not placed again, so it holds the spot while the object moves
    // away.
    if (value->IsActive()) return value;
    Ref<RectTransform> place = RequireComponent<RectTransform>(value);
    place->SetParent(GetTransform()->Parent(), false);
    place->SetSiblingIndex(GetTransform()->SiblingIndex() + 1);
    value->SetActive(true);
    FitTo(place, RequireComponent<RectTransform>(this));
    return value;
}

void UIDummy::Vanish() {
    if (value) value->SetActive(false);
}

}  // namespace Zelk
