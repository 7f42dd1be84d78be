/*
 * Listens, from creation on, to whether lamps can be rendered, and sets its object active or
 * inactive accordingly.
 */
#include "game/railway/SwitchDeferredObject.h"

#include "engine/scene/SceneObject.h"
#include "zelk/rendering/materials/DeferredRenderingSettings.h"

using namespace Engine;

const Type<SwitchDeferredObject> SwitchDeferredObject::type{
    "SwitchDeferredObject", Component::type, {{"Value", &SwitchDeferredObject::Value}}};

void SwitchDeferredObject::OnCreate() {
    Zelk::DeferredRenderingSettings::Value().Subscribe(this, [this](bool hasLamps) {
        // Value is a mask: Deferred (2) alone gives 2 & 4 = 0 without lamps, which hides the
        // object; None hides it in both cases.
        Kind present = hasLamps ? Kind::Deferred : Kind::NotDeferred;
        GetSceneObject()->SetActive((int(Value) & int(present)) != 0);
    });
}
