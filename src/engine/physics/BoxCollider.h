#pragma once

#include "engine/physics/Collider.h"

namespace Engine {

/// In the object's own space, so it turns, grows and is mirrored with the object.
class BoxCollider final : public Collider {
public:
    static const Type<BoxCollider> type;

    Vector3 Center() const { return center; }
    void SetCenter(Vector3 newCenter);
    Vector3 Size() const { return size; }
    void SetSize(Vector3 newSize);

private:
    Detail::Shape MakeShape() const override;

    // Saved.
    Vector3 center;
    Vector3 size = Vector3::One();
};

}  // namespace Engine
