/*
 * Keeps an inactive parent and makes copies below it, so that a caller can set a copy up before it
 * wakes.
 */
#include "zelk/core/objects/InactiveGameObject.h"

#include "engine/scene/Instantiate.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<InactiveGameObject> InactiveGameObject::type{"Zelk::InactiveGameObject", Component::type};

const Ref<InactiveGameObject>& InactiveGameObject::Instance() {
    return SingletonUtil::Require<InactiveGameObject>();
}

// Switches itself off as soon as it is enabled, even if other code activates it.
void InactiveGameObject::OnEnable() { GetSceneObject()->SetActive(false); }

Ref<SceneObject> InactiveGameObject::InstantiateDeactivated(const Ref<SceneObject>& original) {
    // The parent is given at creation; moving the copy there afterwards would let its callbacks
    // run first.
    Ref<SceneObject> copy = Instantiate(original, Instance()->GetTransform());
    copy->SetName(original->Name());
    return copy;
}

}  // namespace Zelk
