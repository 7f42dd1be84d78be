/*
 * Moves an object as an upright capsule. Move builds the capsule from the present transform, lets
 * a Walker work out the way, stores the new position and only then tells the object's components
 * what was touched.
 */
#include "engine/physics/CharacterController.h"

#include <algorithm>

#include "engine/physics/detail/Shape.h"
#include "engine/physics/detail/Walker.h"
#include "engine/scene/ComponentCalls.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

const Type<CharacterController> CharacterController::type{
    "CharacterController",
    Collider::type,
    {
        {"center", &CharacterController::Center, &CharacterController::SetCenter},
        {"radius", &CharacterController::Radius, &CharacterController::SetRadius},
        {"height", &CharacterController::Height, &CharacterController::SetHeight},
        {"slopeLimit", &CharacterController::slopeLimit},
        {"stepHeight", &CharacterController::stepHeight},
    },
    {.onePerObject = true}};

void CharacterController::SetCenter(Vector3 newCenter) {
    center = newCenter;
    MarkChanged();
}

void CharacterController::SetRadius(float newRadius) {
    radius = newRadius;
    MarkChanged();
}

void CharacterController::SetHeight(float newHeight) {
    height = newHeight;
    MarkChanged();
}

void CharacterController::Move(Vector3 motion) {
    if (!IsActiveAndEnabled()) return;
    Solid capsule = MakeShape().solid;
    // Returning early, here or above, leaves isGrounded as the last move set it.
    if (capsule.core == Solid::Core::None) return;

    // The walker is given isGrounded from the move before, so the field may only be replaced
    // afterwards.
    Detail::Walker walker(*this, capsule, motion, {slopeLimit, stepHeight, passedLayers, isGrounded});
    isGrounded = walker.IsGrounded();
    if (walker.Way() != Vector3()) GetTransform()->SetPosition(GetTransform()->Position() + walker.Way());

    // A component that is told of it may put the object elsewhere, disable or destroy it.
    Ref<SceneObject> object = GetSceneObject();
    for (const Ref<Collider>& collider : walker.Touched())
        if (collider && Exists() && IsActiveAndEnabled())
            ComponentCalls::TellTouch(*object, ComponentCalls::ControllerHit, collider);
}

Detail::Shape CharacterController::MakeShape() const {
    Vector3 scale = GetTransform()->LocalToWorld().LossyScale();
    scale.x = std::abs(scale.x);
    float worldRadius = radius * std::max(scale.x, scale.z);
    if (worldRadius <= 0) return {};
    // The centre is scaled but not turned, and the line follows the world's up, so a tilted object
    // still has an upright capsule.
    Vector3 middle = GetTransform()->Position() + center * scale;
    Vector3 toEnd = Vector3::Up() * std::max(0.f, height / 2 * scale.y - worldRadius);
    return {.solid = Solid::Capsule(middle - toEnd, middle + toEnd, worldRadius)};
}

}  // namespace Engine
