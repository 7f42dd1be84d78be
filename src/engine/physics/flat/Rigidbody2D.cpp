#include "engine/physics/flat/Rigidbody2D.h"

#include "engine/physics/flat/FlatWorld.h"

namespace Engine {

const Type<Rigidbody2D> Rigidbody2D::type{"Rigidbody2D", Component::type, {}, {.onePerObject = true}};

void Rigidbody2D::OnEnable() { FlatWorld::Get().Add(*this); }
void Rigidbody2D::OnDisable() { FlatWorld::Get().Remove(*this); }

Vector2 Rigidbody2D::Velocity() const { return body ? FromBox2D(body->GetLinearVelocity()) : Vector2(); }

void Rigidbody2D::SetVelocity(Vector2 velocity) {
    b2Vec2 checked = ToBox2D(velocity, "Rigidbody2D.SetVelocity");
    if (body) body->SetLinearVelocity(checked);
}

void Rigidbody2D::AddForce(Vector2 force) {
    b2Vec2 checked = ToBox2D(force, "Rigidbody2D.AddForce");
    if (body) body->ApplyForceToCenter(checked, true);
}

}  // namespace Engine
