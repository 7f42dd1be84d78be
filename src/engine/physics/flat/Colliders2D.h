#pragma once

#include "engine/physics/flat/Collider2D.h"

namespace Engine {

class BoxCollider2D final : public Collider2D {
public:
    static const Type<BoxCollider2D> type;

    Vector2 Center() const { return center; }
    void SetCenter(Vector2 newCenter);
    Vector2 Size() const { return size; }
    void SetSize(Vector2 newSize);

private:
    std::vector<Piece> MakePieces() const override;

    // Saved.
    Vector2 center;
    Vector2 size{1, 1};
};

/// Stays round: its radius grows with the longer axis of the object's scale.
class CircleCollider2D final : public Collider2D {
public:
    static const Type<CircleCollider2D> type;

    Vector2 Center() const { return center; }
    void SetCenter(Vector2 newCenter);
    float Radius() const { return radius; }
    void SetRadius(float newRadius);

private:
    std::vector<Piece> MakePieces() const override;

    // Saved.
    Vector2 center;
    float radius = 0.5f;
};

/// An outline in either direction, as hollow as it likes, that does not cross itself. Of one that does, only
/// a part may be solid.
class PolygonCollider2D final : public Collider2D {
public:
    static const Type<PolygonCollider2D> type;

    const std::vector<Vector2>& Points() const { return points; }
    void SetPoints(std::vector<Vector2> newPoints);

private:
    std::vector<Piece> MakePieces() const override;

    // Saved.
    std::vector<Vector2> points;
};

}  // namespace Engine
