#include "engine/physics/Collider.h"

#include <algorithm>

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

void Collider::Ignore(Collider& other) {
    if (Ignores(other)) return;
    std::erase(ignored, nullptr);
    ignored.push_back(&other);
}

bool Collider::Ignores(const Collider& other) const {
    auto has = [](const Collider& one, const Collider& another) {
        return std::ranges::any_of(one.ignored, [&](const Ref<Collider>& each) { return each == &another; });
    };
    return has(*this, other) || has(other, *this);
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
