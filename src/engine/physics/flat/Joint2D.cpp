/*
 * Lists a joint with the FlatWorld while it is enabled; the world makes the Box2D joint in a step,
 * once the bodies exist. A change runs Configure again and drops the Box2D joint, so that the next
 * step builds one from the new numbers.
 */
#include "engine/physics/flat/Joint2D.h"

#include "engine/physics/flat/FlatWorld.h"
#include "engine/scene/Transform.h"

namespace Engine {

const Type<Joint2D> Joint2D::type{
    "Joint2D", Component::type, {{"connectedBody", &Joint2D::connectedBody}}, {.needs = &Rigidbody2D::type}};

void Joint2D::OnEnable() {
    Configure();
    FlatWorld::Get().Add(*this);
}

void Joint2D::OnDisable() { FlatWorld::Get().Remove(*this); }

void Joint2D::SetConnectedBody(const Ref<Rigidbody2D>& body) {
    connectedBody = body;
    MarkChanged();
}

void Joint2D::MarkChanged() {
    // A disabled joint has nothing to drop, and OnEnable configures it later.
    if (!IsActiveAndEnabled()) return;
    Configure();
    FlatWorld::Get().Forget(*this);
}

Vector2 Joint2D::ToConnected(Vector2 point) const {
    if (!connectedBody) return point;
    return connectedBody->GetTransform()->WorldToLocal().Point({point.x, point.y, 0}).Xy();
}

Vector2 Joint2D::FromConnected(Vector2 point) const {
    if (!connectedBody) return point;
    return connectedBody->GetTransform()->LocalToWorld().Point({point.x, point.y, 0}).Xy();
}

}  // namespace Engine
