#pragma once

#include <span>
#include <vector>

#include "engine/graphics/Fwd.h"
#include "engine/math/Color.h"
#include "engine/math/Shapes.h"
#include "engine/ui/Fwd.h"

namespace Engine {

struct UiVertex {
    Vector3 position;
    Color32 color;
    Vector4 uv0;
    Vector4 uv1;
    Vector4 uv2;
    Vector4 uv3;
    Vector3 normal{0, 0, -1};
    Vector4 tangent{1, 0, 0, -1};
};

/// A graphic's mesh while it is made. Front faces run clockwise; the UI's own shader shows both sides.
class MeshBuffer {
public:
    int VertexCount() const { return int(vertices.size()); }
    const std::vector<UiVertex>& Vertices() const { return vertices; }
    std::vector<UiVertex>& Vertices() { return vertices; }
    /// Three for each triangle.
    const std::vector<int>& Indices() const { return indices; }

    void Clear();
    void AddVertex(const UiVertex& vertex) { vertices.push_back(vertex); }
    void AddTriangle(int a, int b, int c);
    /// A rectangle with the vertex's other values. `coordinates` are uv0 at its corners.
    void AddQuad(const UiVertex& vertex, const Rect& area, const Rect& coordinates);

    /// All triangles as a flat list, three vertices each.
    void GetTriangles(std::vector<UiVertex>& triangles) const;
    void AddTriangles(std::span<const UiVertex> triangles);
    /// Replaces what the mesh has, with all channels.
    void WriteTo(Mesh& mesh) const;

private:
    std::vector<UiVertex> vertices;
    std::vector<int> indices;
};

}  // namespace Engine
