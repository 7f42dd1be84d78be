/*
 * Describes a box by a centre and a size in the object's space and turns it into a solid in world
 * space. The setters call MarkChanged after storing a value, and MakeShape works from the stored
 * values and the transform.
 */
#include "engine/physics/BoxCollider.h"

#include "engine/physics/detail/Shape.h"
#include "engine/scene/Transform.h"

namespace Engine {

const Type<BoxCollider> BoxCollider::type{"BoxCollider",
                                          Collider::type,
                                          {
                                              {"center", &BoxCollider::Center, &BoxCollider::SetCenter},
                                              {"size", &BoxCollider::Size, &BoxCollider::SetSize},
                                          }};

void BoxCollider::SetCenter(Vector3 newCenter) {
    center = newCenter;
    MarkChanged();
}

void BoxCollider::SetSize(Vector3 newSize) {
    size = newSize;
    MarkChanged();
}

Detail::Shape BoxCollider::MakeShape() const {
    const Matrix4x4& toWorld = GetTransform()->LocalToWorld();
    Solid box{.core = Solid::Core::Box, .center = toWorld.Point(center), .axes = {}};
    for (int i = 0; i < 3; i++) box.axes[i] = toWorld.columns[i].Xyz() * (size[i] / 2);

    // A flat box is a thin one. What is flat in two directions has been scaled away.
    constexpr float thinnest = 1e-4f;
    for (int i = 0; i < 3; i++) {
        if (Length(box.axes[i]) >= thinnest) continue;
        // The lost direction is found from the other two: half axes (1, 0, 0) and (0, 0, 2) give
        // (0, 2, 0), cut to (0, 0.0001, 0). If one of them is zero too, the product is zero, and
        // returning here avoids dividing by it.
        Vector3 across = Cross(box.axes[(i + 1) % 3], box.axes[(i + 2) % 3]);
        if (Length(across) < thinnest * thinnest) return {};
        box.axes[i] = across / Length(across) * thinnest;
    }
    return {.solid = box};
}

}  // namespace Engine
