#pragma once

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "zelk/debug/IDebugDrawable.h"

namespace Zelk {

/// Draws over the main camera's picture, for one frame, whatever stands before it. All drawers share a colour
/// and a matrix; End puts back what they were, so that one drawer may be at work inside another's Begin and
/// End.
///
///     GizmosDraw gizmos{Color::Hex(0xFF0000)};
///     gizmos.Begin(car->GetTransform()->LocalToWorld());
///     gizmos.DrawCube({0, 1, 0}, {2, 2, 4});
///     gizmos.End();
class GizmosDraw final : public IDebugDrawable {
public:
    explicit GizmosDraw(Color color = Color::White()) : color(color) {}

    void Begin() override { Begin(color, {}); }
    /// For this once.
    void Begin(Color once) override { Begin(once, {}); }
    void Begin(Color once, const Matrix4x4& matrix) override;
    void Begin(const Matrix4x4& matrix) override { Begin(color, matrix); }
    void End() override;

    void DrawLine(Vector3 start, Vector3 end) override;
    void DrawRay(Vector3 start, Vector3 dir) override { DrawLine(start, start + dir); }

    // As lines, too.
    void DrawMesh(const Ref<Mesh>& mesh) { DrawWireMesh(mesh); }
    void DrawWireMesh(const Ref<Mesh>& mesh);
    void DrawCube(Vector3 center, Vector3 size);
    void DrawSphere(Vector3 center, float radius);

    // Of the present scope, whoever has opened it.
    static Color DrawnColor();
    static const Matrix4x4& DrawnMatrix();

private:
    Color color;
    Color prevColor;
    Matrix4x4 prevMat;
};

}  // namespace Zelk
