/*
 * Turns a box, a circle and an outline into the convex pieces that FlatWorld makes fixtures of.
 * The setters only store a value and mark the collider as changed; the pieces are made when the
 * world next updates it during a step.
 */
#include "engine/physics/flat/Colliders2D.h"

#include "engine/math/EarClipping.h"

namespace Engine {

const Type<BoxCollider2D> BoxCollider2D::type{
    "BoxCollider2D",
    Collider2D::type,
    {
        {"center", &BoxCollider2D::Center, &BoxCollider2D::SetCenter},
        {"size", &BoxCollider2D::Size, &BoxCollider2D::SetSize},
    }};

void BoxCollider2D::SetCenter(Vector2 newCenter) {
    center = newCenter;
    MarkChanged();
}

void BoxCollider2D::SetSize(Vector2 newSize) {
    size = newSize;
    MarkChanged();
}

// The corners go around in order, starting at the least x and y: center 0, 0 and size 2, 1 give
// (-1, -0.5), (1, -0.5), (1, 0.5), (-1, 0.5).
std::vector<Collider2D::Piece> BoxCollider2D::MakePieces() const {
    Vector2 half = size / 2;
    return {{{center - half, center + Vector2{half.x, -half.y}, center + half,
              center + Vector2{-half.x, half.y}}}};
}

const Type<CircleCollider2D> CircleCollider2D::type{
    "CircleCollider2D",
    Collider2D::type,
    {
        {"center", &CircleCollider2D::Center, &CircleCollider2D::SetCenter},
        {"radius", &CircleCollider2D::Radius, &CircleCollider2D::SetRadius},
    }};

void CircleCollider2D::SetCenter(Vector2 newCenter) {
    center = newCenter;
    MarkChanged();
}

void CircleCollider2D::SetRadius(float newRadius) {
    radius = newRadius;
    MarkChanged();
}

// A lone corner is what tells FlatWorld::Attach that this is a circle.
std::vector<Collider2D::Piece> CircleCollider2D::MakePieces() const { return {{{center}, radius}}; }

const Type<PolygonCollider2D> PolygonCollider2D::type{
    "PolygonCollider2D",
    Collider2D::type,
    {{"points", &PolygonCollider2D::Points, &PolygonCollider2D::SetPoints}}};

void PolygonCollider2D::SetPoints(std::vector<Vector2> newPoints) {
    points = std::move(newPoints);
    MarkChanged();
}

std::vector<Collider2D::Piece> PolygonCollider2D::MakePieces() const {
    std::vector<int> ring(points.size()), triangles(points.size() * 3);
    auto pointAt = [this](int i) { return points[std::size_t(i)]; };
    // The result counts indices, three to a triangle. A simple outline of 5 points gives 3
    // triangles, so 9 of the 15 places reserved.
    triangles.resize(std::size_t(CutEars(ring, 0, pointAt, 0, triangles, 0)));
    std::vector<Piece> pieces;
    for (std::size_t i = 0; i < triangles.size(); i += 3)
        pieces.push_back({{pointAt(triangles[i]), pointAt(triangles[i + 1]), pointAt(triangles[i + 2])}});
    return pieces;
}

}  // namespace Engine
