#include "zelk/debug/DebugDraw.h"

#include "engine/rendering/DebugDraw.h"

namespace Zelk {

void DebugDraw::Begin(Color newColor) {
    color = newColor;
    changedMatrix = false;
}

void DebugDraw::Begin(Color newColor, const Matrix4x4& newMatrix) {
    color = newColor;
    Begin(newMatrix);
}

void DebugDraw::Begin(const Matrix4x4& newMatrix) {
    matrix = newMatrix;
    changedMatrix = true;
}

void DebugDraw::DrawLine(Vector3 start, Vector3 end) {
    if (changedMatrix) {
        start = matrix.Point(start);
        end = matrix.Point(end);
    }
    Engine::DebugDraw::Line(start, end, {.color = color, .seconds = duration, .isHidden = depthTest});
}

}  // namespace Zelk
