/*
 * Collects vertices and triangle indices for one graphic and hands them to a Mesh. Shapes are
 * appended, with indices counted from the vertices already there, so several can share a buffer.
 * GetTriangles and AddTriangles convert to and from a flat list, for code that cuts or copies
 * whole triangles.
 */
#include "engine/ui/MeshBuffer.h"

#include "engine/graphics/Mesh.h"

namespace Engine {

void MeshBuffer::Clear() {
    vertices.clear();
    indices.clear();
}

void MeshBuffer::AddTriangle(int a, int b, int c) { indices.insert(indices.end(), {a, b, c}); }

void MeshBuffer::AddQuad(const UiVertex& vertex, const Rect& area, const Rect& coordinates) {
    int first = VertexCount();
    for (Vector2 corner : {Vector2{0, 0}, Vector2{0, 1}, Vector2{1, 1}, Vector2{1, 0}}) {
        UiVertex& added = vertices.emplace_back(vertex);
        // For an area at (10, 20) of size 100 by 50, corner (1, 1) lands at (110, 70).
        Vector2 place = area.Min() + area.Size() * corner;
        Vector2 coordinate = coordinates.Min() + coordinates.Size() * corner;
        added.position = {place.x, place.y, vertex.position.z};
        added.uv0.x = coordinate.x;
        added.uv0.y = coordinate.y;
    }
    // Both triangles share the diagonal from the lower left to the upper right and run clockwise.
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first, first + 2, first + 3);
}

void MeshBuffer::GetTriangles(std::vector<UiVertex>& triangles) const {
    triangles.clear();
    // Shared vertices are repeated: a quad's four become six. Indices are not checked, so each
    // must name an existing vertex.
    for (int index : indices) triangles.push_back(vertices[std::size_t(index)]);
}

void MeshBuffer::AddTriangles(std::span<const UiVertex> triangles) {
    int first = VertexCount();
    vertices.insert(vertices.end(), triangles.begin(), triangles.end());
    // One or two vertices left over at the end get no triangle: of seven, the last is stored but
    // not drawn.
    for (int i = 0; i + 2 < int(triangles.size()); i += 3)
        AddTriangle(first + i, first + i + 1, first + i + 2);
}

void MeshBuffer::WriteTo(Mesh& mesh) const {
    mesh.Clear();
    auto write = [&](VertexAttribute attribute, auto UiVertex::* channel) {
        // The element type follows from the member pointer, so one lambda serves channels of
        // different types.
        std::vector<std::remove_reference_t<decltype(std::declval<UiVertex&>().*channel)>> values;
        values.reserve(vertices.size());
        for (const UiVertex& vertex : vertices) values.push_back(vertex.*channel);
        mesh.Set(attribute, values);
    };
    write(VertexAttribute::Position, &UiVertex::position);
    write(VertexAttribute::Color, &UiVertex::color);
    write(VertexAttribute::Uv0, &UiVertex::uv0);
    write(VertexAttribute::Uv1, &UiVertex::uv1);
    write(VertexAttribute::Uv2, &UiVertex::uv2);
    write(VertexAttribute::Uv3, &UiVertex::uv3);
    write(VertexAttribute::Normal, &UiVertex::normal);
    write(VertexAttribute::Tangent, &UiVertex::tangent);
    mesh.SetTriangles(indices);
}

}  // namespace Engine
