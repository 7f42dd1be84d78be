/*
 * Copies a finished mesh into a graphic's mesh by way of pooled lists, one for each vertex
 * attribute. Fetch replaces what the lists held, and Store adds their content behind what the
 * target has, so one Fetch can serve several calls of Store. Both test the optional channels
 * alike, so that Store does not read a list that Fetch passed over.
 */
#include "zelk/ui/images/UIMeshVerticesGetter.h"

#include "engine/ui/Canvas.h"

namespace Zelk {
namespace {

void Convert(Vector4 from, Vector2& to) { to = {from.x, from.y}; }
void Convert(Vector4 from, Vector3& to) { to = from.Xyz(); }
void Convert(Vector4 from, Vector4& to) { to = from; }
void Convert(Vector4 from, Color32& to) { to = Color32(Color{from.x, from.y, from.z, from.w}); }

/// What the mesh lacks stays as it is in every vertex that says nothing else.
template <class T>
void Read(const Mesh& mesh, VertexAttribute attribute, T missing, std::vector<T>& list) {
    // Filled to the vertex count even if the attribute is missing, so that Store can use one index
    // for all lists.
    list.assign(std::size_t(mesh.VertexCount()), missing);
    if (!mesh.Has(attribute)) return;
    std::vector<Vector4> values = mesh.Get(attribute);
    for (std::size_t i = 0; i < list.size(); i++) Convert(values[i], list[i]);
}

}  // namespace

// There are no lists for these two channels, so their bits are dropped.
UIMeshVerticesGetter::UIMeshVerticesGetter(int channels)
    : channels(channels & ~(Canvas::Uv2 | Canvas::Uv3)) {}

void UIMeshVerticesGetter::Fetch(const Mesh& mesh) {
    UiVertex usual;
    Read(mesh, VertexAttribute::Position, usual.position, *vertices);
    Read(mesh, VertexAttribute::Color, usual.color, *colors);
    Read(mesh, VertexAttribute::Uv0, {}, *uv0);
    if (Has(Canvas::Uv1)) Read(mesh, VertexAttribute::Uv1, {}, *uv1);
    if (Has(Canvas::Normal)) Read(mesh, VertexAttribute::Normal, usual.normal, *normals);
    if (Has(Canvas::Tangent)) Read(mesh, VertexAttribute::Tangent, usual.tangent, *tangents);
    *indices = mesh.Indices(0);
}

void UIMeshVerticesGetter::Store(MeshBuffer& mesh) const {
    // The fetched indices count from 0: with 10 vertices already in the target, index 2 becomes
    // 12.
    int first = mesh.VertexCount();
    for (std::size_t i = 0; i < vertices->size(); i++) {
        UiVertex vertex;
        vertex.position = vertices[i];
        vertex.color = colors[i];
        vertex.uv0 = {uv0[i].x, uv0[i].y, 0, 0};
        if (Has(Canvas::Uv1)) vertex.uv1 = {uv1[i].x, uv1[i].y, 0, 0};
        if (Has(Canvas::Normal)) vertex.normal = normals[i];
        if (Has(Canvas::Tangent)) vertex.tangent = tangents[i];
        mesh.AddVertex(vertex);
    }
    for (std::size_t i = 0; i + 2 < indices->size(); i += 3)
        mesh.AddTriangle(first + indices[i], first + indices[i + 1], first + indices[i + 2]);
}

}  // namespace Zelk
