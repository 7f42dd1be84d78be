/*
 * Hands a collider to the FlatWorld while it is enabled, and keeps the list of colliders it passes
 * through, which the world's contact filter consults through Ignores.
 */
#include "engine/physics/flat/Collider2D.h"

#include <box2d/b2_fixture.h>

#include <algorithm>

#include "engine/physics/flat/FlatWorld.h"

namespace Engine {

const Type<Collider2D> Collider2D::type{"Collider2D", Component::type};

void Collider2D::OnEnable() { FlatWorld::Get().Add(*this); }
void Collider2D::OnDisable() { FlatWorld::Get().Remove(*this); }

void Collider2D::Ignore(Collider2D& other) {
    if (Ignores(other)) return;
    std::erase(ignored, nullptr);
    ignored.push_back(&other);
    // Box2D does not ask the filter again for a contact it already has; Refilter makes it ask.
    for (b2Fixture* fixture : fixtures) fixture->Refilter();
}

bool Collider2D::Ignores(const Collider2D& other) const {
    auto has = [](const Collider2D& one, const Collider2D& another) {
        return std::ranges::any_of(one.ignored,
                                   [&](const Ref<Collider2D>& each) { return each == &another; });
    };
    return has(*this, other) || has(other, *this);
}

}  // namespace Engine
