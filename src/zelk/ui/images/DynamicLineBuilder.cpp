/*
 * Collects points with their widths and turns them into one strip of triangles in End. Nothing
 * reaches the mesh before that, because the direction at a point depends on the next one too.
 * Write then lays down pairs of vertices along the line and joins each pair to the one after it.
 */
#include "zelk/ui/images/DynamicLineBuilder.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Zelk {
namespace {

/// Longer in a bend, so that the line keeps its width there.
Vector3 DirectionBetween(Vector3 incoming, Vector3 outgoing) {
    // Rounding can take the product of two unit vectors slightly beyond 1, where acos gives no
    // number.
    float angle = std::acos(std::clamp(Dot(incoming, outgoing), -1.f, 1.f));
    float turn = angle / (std::numbers::pi_v<float> / 2);
    // Straight on, the sum has length 2 and is halved to 1. At a right angle it is 1.41 long and
    // stays so.
    return (incoming + outgoing) * (0.5f + 0.5f * turn * turn);
}

}  // namespace

void DynamicLineBuilder::Begin() {
    width = 0.01f;
    basevertex = {};
    points.clear();
    widths.clear();
}

void DynamicLineBuilder::Vertex(Vector3 place) {
    basevertex = place;
    points.push_back(place);
    widths.push_back(width);
}

void DynamicLineBuilder::End() {
    if (points.size() >= 2) Write();
    points.clear();
    widths.clear();
}

void DynamicLineBuilder::Write() {
    std::size_t last = points.size() - 1;
    Vector3 direction = Normalized(points[1] - points[0]);
    Vector3 lastDirection = Normalized(points[last] - points[last - 1]);
    // One more point, a width beyond the end, for the last piece of the strip.
    points.push_back(points[last] + lastDirection * widths[last]);
    widths.push_back(widths[last]);

    b.Begin();
    AddPair(0, 0, direction);
    for (std::size_t i = 0; i < last; i++) {
        Vector3 next = Normalized(points[i + 1] - points[i]);
        // The first point has no incoming piece. Each point is written twice with the same joint,
        // as the end of one piece and the start of the next, since uv0.y has to jump from 0.5 to
        // 0.
        Vector3 joint = i == 0 ? direction : DirectionBetween(direction, next);
        AddPair(i, 0.5f, joint);
        AddPair(i, 0, joint);
        direction = next;
    }
    AddPair(last, 0.5f, lastDirection);
    AddPair(last + 1, 1, lastDirection);
    // Only this line's vertices count, as the mesh may hold others before them. Three points give
    // 7 pairs, and so 12 triangles.
    for (int j = 0; j + 3 < b.helper->VertexCount() - b.baseindex; j += 2) {
        b.AddTriangle(j, j + 2, j + 1);
        b.AddTriangle(j + 1, j + 2, j + 3);
    }
    b.End();
}

void DynamicLineBuilder::AddPair(std::size_t point, float along, Vector3 direction) {
    b.Vertex(points[point]);
    b.Texcoord1({direction.x, direction.y, direction.z, widths[point]});
    for (float side : {0.f, 1.f}) {
        b.Texcoord0(side, along);
        b.Next();
    }
}

}  // namespace Zelk
