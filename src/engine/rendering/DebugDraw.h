#pragma once

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"
#include "engine/math/Shapes.h"

namespace Engine {

struct DebugStyle {
    Color color = Color::White();
    /// How long it stays, in real time. 0 is the next frame that is drawn.
    float seconds = 0;
    /// Hidden behind what stands before it.
    bool isHidden = true;
};

/// Lines over the main camera's picture that show where things are, for finding faults:
///
///     DebugDraw::Line(wheel, rail, {.color = Color::Hex(0xFF0000), .seconds = 2});
///
/// To be called from anywhere on the main thread, at any moment of a frame.
class DebugDraw {
public:
    static void Line(Vector3 from, Vector3 to, const DebugStyle& style = {});
    static void Box(const Bounds& box, const DebugStyle& style = {}) { Box(box, {}, style); }
    /// A box in the space of the matrix.
    static void Box(const Bounds& box, const Matrix4x4& matrix, const DebugStyle& style = {});
    static void Sphere(Vector3 center, float radius, const DebugStyle& style = {});
    /// Takes back everything.
    static void Clear();
};

}  // namespace Engine
