#pragma once

#include <vector>

#include "zelk/ui/images/UIMeshBuilder.h"

namespace Zelk {

/// A thick line through points. The mesh has two vertices at each place, and a shader moves them apart: uv0.x
/// is 0 or 1 for the sides, uv0.y the way along a piece, uv1 the direction, with the width as its w.
///
///     DynamicLineBuilder line(mesh);
///     line.Begin();
///     line.Width(3);
///     for (Vector2 stop : stops) line.Vertex(stop);
///     line.End();
class DynamicLineBuilder {
public:
    explicit DynamicLineBuilder(MeshBuffer& mesh) : b(mesh) {}

    void Begin();
    /// Of the points to come.
    void Width(float w) { width = w; }
    // Without a z, that of the point before stays.
    void Vertex(float x, float y) { Vertex(x, y, basevertex.z); }
    void Vertex(Vector2 place) { Vertex(place.x, place.y); }
    void Vertex(float x, float y, float z) { Vertex(Vector3{x, y, z}); }
    void Vertex(Vector2 place, float z) { Vertex(place.x, place.y, z); }
    void Vertex(Vector3 place);
    /// Writes the line. One point alone is none.
    void End();

private:
    void Write();
    void AddPair(std::size_t point, float along, Vector3 direction);

    UIMeshBuilder b;
    std::vector<Vector3> points;
    std::vector<float> widths;
    float width = 0.01f;
    Vector3 basevertex;
};

}  // namespace Zelk
