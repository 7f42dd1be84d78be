#pragma once

#include "engine/physics/Collider.h"

namespace Engine {

/// Stands along the object's y axis. The height counts the round caps; a capsule that is not higher than wide
/// is a ball.
class CapsuleCollider final : public Collider {
public:
    static const Type<CapsuleCollider> type;

    Vector3 Center() const { return center; }
    void SetCenter(Vector3 newCenter);
    float Radius() const { return radius; }
    void SetRadius(float newRadius);
    float Height() const { return height; }
    void SetHeight(float newHeight);

private:
    Detail::Shape MakeShape() const override;

    // Saved.
    Vector3 center;
    float radius = 0.5f;
    float height = 2;
};

}  // namespace Engine
