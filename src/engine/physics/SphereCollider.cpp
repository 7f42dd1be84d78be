#include "engine/physics/SphereCollider.h"

#include <algorithm>

#include "engine/physics/detail/Shape.h"
#include "engine/scene/Transform.h"

namespace Engine {

const Type<SphereCollider> SphereCollider::type{
    "SphereCollider",
    Collider::type,
    {
        {"center", &SphereCollider::Center, &SphereCollider::SetCenter},
        {"radius", &SphereCollider::Radius, &SphereCollider::SetRadius},
    }};

void SphereCollider::SetCenter(Vector3 newCenter) {
    center = newCenter;
    MarkChanged();
}

void SphereCollider::SetRadius(float newRadius) {
    radius = newRadius;
    MarkChanged();
}

Detail::Shape SphereCollider::MakeShape() const {
    const Matrix4x4& toWorld = GetTransform()->LocalToWorld();
    Vector3 scale = toWorld.LossyScale();
    float worldRadius = radius * std::max({std::abs(scale.x), scale.y, scale.z});
    if (worldRadius <= 0) return {};
    return {.solid = Solid::Sphere(toWorld.Point(center), worldRadius)};
}

}  // namespace Engine
