#pragma once

#include <vector>

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

class b2Fixture;

namespace Engine {

/// A form in the flat physics, in the plane of x and y of its object. It belongs to the Rigidbody2D on its
/// object or the nearest one above; without one it stands still.
class Collider2D : public Component {
public:
    static const Type<Collider2D> type;

    /// From now on the two go through each other.
    void Ignore(Collider2D& other);
    /// Whichever of the two Ignore was called on.
    bool Ignores(const Collider2D& other) const;

protected:
    /// Any number of convex pieces, each with 3 to 8 corners, or one circle: a single corner and its radius.
    struct Piece {
        std::vector<Vector2> corners;
        float radius = 0;
    };
    virtual std::vector<Piece> MakePieces() const = 0;
    /// To be called when the pieces have become others.
    void MarkChanged() { isStale = true; }

private:
    friend class FlatWorld;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { MarkChanged(); }

    // This run only.
    std::vector<Ref<Collider2D>> ignored;
    bool isStale = true;
    std::vector<b2Fixture*> fixtures;
    unsigned transformVersion = 0;
    Vector2 place[3];  // Its origin and axes in the body.
};

}  // namespace Engine
