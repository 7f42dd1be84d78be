#pragma once

#include "engine/physics/Collider.h"

namespace Engine {

/// Stays round: its radius grows with the longest axis of the object's scale.
class SphereCollider final : public Collider {
public:
    static const Type<SphereCollider> type;

    Vector3 Center() const { return center; }
    void SetCenter(Vector3 newCenter);
    float Radius() const { return radius; }
    void SetRadius(float newRadius);

private:
    Detail::Shape MakeShape() const override;

    // Saved.
    Vector3 center;
    float radius = 0.5f;
};

}  // namespace Engine
