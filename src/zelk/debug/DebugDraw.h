#pragma once

#include "zelk/debug/IDebugDrawable.h"

namespace Zelk {

/// Draws lines that stay for a while, and are hidden behind things if one likes. Scopes of one drawer do not
/// concern another; a colour given to Begin is kept.
///
///     DebugDraw lines{Color::Hex(0xFF0000), 2};
///     DebugDrawExt::DrawWireArrow(lines, car->Position(), speed);
class DebugDraw final : public IDebugDrawable {
public:
    /// A duration of 0 is one frame.
    explicit DebugDraw(Color color = Color::White(), float duration = 0, bool depthTest = true)
        : color(color), duration(duration), depthTest(depthTest) {}

    void Begin() override { changedMatrix = false; }
    void Begin(Color newColor) override;
    void Begin(Color newColor, const Matrix4x4& newMatrix) override;
    void Begin(const Matrix4x4& newMatrix) override;
    void End() override {}

    void DrawLine(Vector3 start, Vector3 end) override;
    void DrawRay(Vector3 start, Vector3 dir) override { DrawLine(start, start + dir); }

private:
    Color color;
    float duration;
    bool depthTest;
    Matrix4x4 matrix;
    bool changedMatrix = false;
};

}  // namespace Zelk
