/*
 * Builds an upright capsule in the object's space and hands it over as a world-space solid, a line
 * between two ends with a radius around it. The setters report each change through MarkChanged.
 */
#include "engine/physics/CapsuleCollider.h"

#include <algorithm>

#include "engine/physics/detail/Shape.h"
#include "engine/scene/Transform.h"

namespace Engine {

const Type<CapsuleCollider> CapsuleCollider::type{
    "CapsuleCollider",
    Collider::type,
    {
        {"center", &CapsuleCollider::Center, &CapsuleCollider::SetCenter},
        {"radius", &CapsuleCollider::Radius, &CapsuleCollider::SetRadius},
        {"height", &CapsuleCollider::Height, &CapsuleCollider::SetHeight},
    }};

void CapsuleCollider::SetCenter(Vector3 newCenter) {
    center = newCenter;
    MarkChanged();
}

void CapsuleCollider::SetRadius(float newRadius) {
    radius = newRadius;
    MarkChanged();
}

void CapsuleCollider::SetHeight(float newHeight) {
    height = newHeight;
    MarkChanged();
}

Detail::Shape CapsuleCollider::MakeShape() const {
    const Matrix4x4& toWorld = GetTransform()->LocalToWorld();
    Vector3 scale = toWorld.LossyScale();
    float worldRadius = radius * std::max(std::abs(scale.x), scale.z);
    if (worldRadius <= 0) return {};
    Vector3 middle = toWorld.Point(center);
    // The height includes the caps, so the radius comes off each half: height 2 and radius 0.5
    // leave 1 - 0.5 = 0.5. With a radius of 1.5 the result would be negative, and zero makes it a
    // ball.
    float halfLine = std::max(0.f, height / 2 * scale.y - worldRadius);
    Vector3 toEnd = Normalized(toWorld.columns[1].Xyz()) * halfLine;
    return {.solid = Solid::Capsule(middle - toEnd, middle + toEnd, worldRadius)};
}

}  // namespace Engine
