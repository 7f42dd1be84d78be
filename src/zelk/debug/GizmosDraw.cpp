/*
 * Moves points by the present matrix and passes them to DebugDraw in the present colour. Begin
 * swaps both in and keeps the former ones in the drawer, and End puts them back. A drawer has room
 * for one former state, so scopes must close in reverse order, and a drawer must not be opened
 * again before its End.
 */
#include "zelk/debug/GizmosDraw.h"

#include "engine/graphics/Mesh.h"
#include "engine/rendering/DebugDraw.h"

namespace Zelk {
namespace {

// Those of the present scope.
Color drawnColor;
Matrix4x4 drawnMatrix;

DebugStyle Style() { return {.color = drawnColor, .isHidden = false}; }

}  // namespace

void GizmosDraw::Begin(Color once, const Matrix4x4& matrix) {
    prevColor = std::exchange(drawnColor, once);
    // Replaces the outer matrix and is not multiplied with it.
    prevMat = std::exchange(drawnMatrix, matrix);
}

void GizmosDraw::End() {
    drawnColor = prevColor;
    drawnMatrix = prevMat;
}

Color GizmosDraw::DrawnColor() { return drawnColor; }
const Matrix4x4& GizmosDraw::DrawnMatrix() { return drawnMatrix; }

void GizmosDraw::DrawLine(Vector3 start, Vector3 end) {
    DebugDraw::Line(drawnMatrix.Point(start), drawnMatrix.Point(end), Style());
}

void GizmosDraw::DrawWireMesh(const Ref<Mesh>& mesh) {
    std::vector<Vector3> places = mesh->Positions();
    for (int part = 0; part < mesh->SubMeshCount(); part++) {
        std::vector<int> corners = mesh->Indices(part);
        // Three indices make a triangle: 0, 1, 2 gives the sides 0-1, 1-2 and 2-0. Adding to i,
        // not subtracting from the unsigned size, keeps an empty list from wrapping round.
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
            for (std::size_t side = 0; side < 3; side++)
                DrawLine(places.at(std::size_t(corners[i + side])),
                         places.at(std::size_t(corners[i + (side + 1) % 3])));
    }
}

void GizmosDraw::DrawCube(Vector3 center, Vector3 size) {
    // Box wants half the size: {2, 2, 4} becomes {1, 1, 2}.
    DebugDraw::Box({center, size / 2}, drawnMatrix, Style());
}

void GizmosDraw::DrawSphere(Vector3 center, float radius) {
    Vector3 scale = drawnMatrix.LossyScale();
    // A sphere stays round under an uneven scale and takes the largest: radius 0.5 under (1, -3,
    // 2) gives 1.5.
    float largest = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
    DebugDraw::Sphere(drawnMatrix.Point(center), radius * largest, Style());
}

}  // namespace Zelk
