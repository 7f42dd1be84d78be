#include "engine/physics/Collider.h"

#include "engine/physics/detail/ColliderWorld.h"

namespace Engine {

const Type<Collider> Collider::type{
    "Collider", Component::type, {{"isTrigger", &Collider::IsTrigger, &Collider::SetTrigger}}};

Collider::Collider() = default;
Collider::~Collider() = default;

void Collider::SetTrigger(bool trigger) {
    isTrigger = trigger;
    MarkChanged();
}

Bounds Collider::WorldBounds() const {
    Detail::Shape shape = MakeShape();
    return shape.IsNothing() ? Bounds{GetTransform()->Position(), {}} : shape.GetBounds();
}

void Collider::MarkChanged() {
    if (proxy) proxy->MarkChanged();
}

void Collider::OnEnable() { proxy = std::make_unique<Detail::ColliderProxy>(*this); }
void Collider::OnDisable() { proxy = nullptr; }

}  // namespace Engine
