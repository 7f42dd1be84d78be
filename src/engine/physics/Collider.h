#pragma once

#include <memory>
#include <vector>

#include "engine/math/Shapes.h"
#include "engine/physics/Fwd.h"
#include "engine/scene/Component.h"

namespace Engine {

namespace Detail {
struct ColliderProxy;
struct Shape;
}  // namespace Detail

/// Makes its object something that queries find, characters run into and triggers notice. It moves with its
/// transform and is in the world while it is active and enabled.
///
/// A trigger stops no character: components on its object, and on that of its rigidbody, hear in the fixed
/// step what enters and leaves it, and so do those on the other side. For that, one of the two must have a
/// rigidbody.
class Collider : public Component {
public:
    static const Type<Collider> type;
    ~Collider() override;

    bool IsTrigger() const { return isTrigger; }
    void SetTrigger(bool trigger);

    /// From now on the two go through each other: triggers do not notice, characters are not stopped. Queries
    /// find both as before.
    void Ignore(Collider& other);
    /// Whichever of the two Ignore was called on.
    bool Ignores(const Collider& other) const;

    /// The box around it in the world, also while it is disabled.
    Bounds WorldBounds() const;

protected:
    Collider();

    /// What it is in the world at the present pose.
    virtual Detail::Shape MakeShape() const = 0;
    /// For those that triggers notice without a rigidbody.
    virtual bool MovesByItself() const { return false; }
    /// To be called when the shape has become another one.
    void MarkChanged();

    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct Detail::ColliderProxy;

    // Saved.
    bool isTrigger = false;

    // This run only.
    std::unique_ptr<Detail::ColliderProxy> proxy;  // While it is in the world.
    std::vector<Ref<Collider>> ignored;
};

}  // namespace Engine
