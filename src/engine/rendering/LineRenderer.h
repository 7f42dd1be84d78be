#pragma once

#include "engine/rendering/Renderer.h"

namespace Engine {

/// A line through points, as a ribbon that always faces the camera. Changing a line of as many points as
/// before needs no new memory.
class LineRenderer final : public Renderer {
public:
    static const Type<LineRenderer> type;

    LineRenderer();

    /// In the object's space, in metres.
    const std::vector<Vector3>& Points() const { return points; }
    void SetPoints(std::span<const Vector3> newPoints);

    /// At the first point and at the last.
    Vector2 Widths() const { return widths; }
    void SetWidths(Vector2 newWidths);
    void SetWidth(float width) { SetWidths({width, width}); }
    /// Spread evenly over the points; white without any.
    const std::vector<Color>& Colors() const { return colors; }
    void SetColors(std::vector<Color> newColors);
    /// The last point is joined to the first.
    bool IsClosed() const { return isClosed; }
    void SetClosed(bool closed);

    Ref<Mesh> DrawnMesh() const override;
    Bounds WorldBounds() const override;

private:
    void OnCreate() override;
    void SetSavedPoints(const std::vector<Vector3>& newPoints) { SetPoints(newPoints); }
    void Build() const;

    // Saved.
    std::vector<Vector3> points;
    Vector2 widths{0.1f, 0.1f};
    std::vector<Color> colors;
    bool isClosed = false;

    // This run only.
    Bounds bounds;  // Of the points.
    mutable Ref<Mesh> mesh;
    mutable bool isStale = true;
};

}  // namespace Engine
