/*
 * Keeps vertices in parallel lists, with an index list for each submesh pointing into them.
 * Triangles go in first, doubles may then be joined and submeshes simplified, and GetMesh packs
 * the lists into a mesh. Joining and simplifying only work out new places; one shared step then
 * moves the vertices, renumbers the indices and forgets the keys.
 */
#include "zelk/geometry/MeshBuilder.h"

#include <meshoptimizer.h>

#include <bit>

#include "engine/graphics/Mesh.h"

namespace Zelk {
namespace {

Color32 ToBytes(Vector4 color) { return Color32(Color{color.x, color.y, color.z, color.w}); }

}  // namespace

// Only the normal of A counts. With edges along x and y the cross product points along z, so a
// normal of (0, 0, -1) gives less than 0, and A and C change places.
void MeshBuilder::TriangleVertices::FlipFaceIfBackFace() {
    if (Dot(Cross(B.vertices - A.vertices, C.vertices - A.vertices), A.normals) < 0) FlipFace();
}

void MeshBuilder::AddTriangle(const TriangleVertices& tv, int submesh, bool hasTangents) {
    if (std::size_t(submesh) >= subIndices.size()) subIndices.resize(std::size_t(submesh) + 1);
    for (const Vertex* corner : {&tv.A, &tv.B, &tv.C}) {
        int place = VertCount();
        // A known key yields its old place, so the first corner with a key decides what the shared
        // vertex looks like. A new key gets the current count, which makes the next line add a
        // vertex.
        if (corner->indices >= 0) place = dict.try_emplace(corner->indices, place).first->second;
        if (place == VertCount()) AddVertex(*corner, hasTangents);
        subIndices[std::size_t(submesh)].push_back(place);
    }
}

void MeshBuilder::AddVertex(const Vertex& vertex, bool hasTangent) {
    welded.push_back({vertex.vertices, vertex.normals, vertex.uvs, vertex.uvs});
    if (hasTangent) tangents.push_back(vertex.tangents);
    // Paint is matched to vertices by index, so isPainted must not change between the first
    // triangle and Clear.
    if (isPainted) paints.push_back({ToBytes(vertex.colors), ToBytes(vertex.surfaces)});
}

std::size_t MeshBuilder::HashOf(int vertex) const {
    const Welded& each = welded[std::size_t(vertex)];
    std::size_t hash = 0;
    // Adding 0 makes one zero of the two that there are.
    for (float number : {each.position.x, each.position.y, each.position.z, each.normal.x, each.normal.y,
                         each.normal.z, each.uv.x, each.uv.y})
        hash = (hash ^ std::bit_cast<std::uint32_t>(number + 0.f)) * 0x9E3779B97F4A7C15;
    // The table size is a power of two, so only the low bits choose a slot; this folds the high
    // ones in.
    return hash ^ hash >> 32;
}

void MeshBuilder::RemoveDoubles() {
    // A table of vertices by what they are, twice as long as need be; those that find their place taken by
    // others go to the next free one.
    std::vector<int> table(std::bit_ceil(welded.size() * 2 + 1), -1), places;
    auto areSame = [&](std::size_t a, std::size_t b) {
        return welded[a] == welded[b] && (!isPainted || paints[a] == paints[b]);
    };
    int count = 0;
    for (int i = 0; i < VertCount(); i++) {
        std::size_t slot = HashOf(i) % table.size();
        // More than half of the table stays free, so the search ends: 3 vertices get 8 slots.
        while (table[slot] >= 0 && !areSame(std::size_t(table[slot]), std::size_t(i)))
            slot = (slot + 1) % table.size();
        if (table[slot] < 0) {
            table[slot] = i;
            places.push_back(count++);
        } else {
            places.push_back(places[std::size_t(table[slot])]);
        }
    }
    MoveVertices(places);
}

void MeshBuilder::MoveVertices(const std::vector<int>& places) {
    std::size_t count = 0;
    for (std::size_t i = 0; i < places.size(); i++) {
        // The first uses of the places must rise by one from 0. Vertices A, B, A, C have the
        // places 0, 1, 0, 2: the third is passed over and the fourth moves to 2.
        if (places[i] != int(count)) continue;
        welded[count] = welded[i];
        if (!tangents.empty()) tangents[count] = tangents[i];
        if (isPainted) paints[count] = paints[i];
        count++;
    }
    welded.resize(count);
    if (!tangents.empty()) tangents.resize(count);
    if (isPainted) paints.resize(count);
    for (std::vector<int>& part : subIndices)
        for (int& index : part) index = places[std::size_t(index)];
    dict.clear();
}

void MeshBuilder::Simplify(int submesh, int faceCount) {
    std::vector<int>& part = subIndices.at(std::size_t(submesh));
    // meshopt_simplify can need room for all the indices it was given, whatever the target.
    std::vector<unsigned> all(part.begin(), part.end()), reduced(part.size());
    reduced.resize(meshopt_simplify(reduced.data(), all.data(), all.size(), &welded[0].position.x,
                                    welded.size(), sizeof(Welded), std::size_t(faceCount) * 3, 1,
                                    meshopt_SimplifyLockBorder, nullptr));
    part.assign(reduced.begin(), reduced.end());

    std::vector<int> places(welded.size(), -1);
    // Vertices of the other submeshes stay too. If 0, 2 and 3 are in use, the places become 0, -1,
    // 1, 2.
    for (const std::vector<int>& each : subIndices)
        for (int index : each) places[std::size_t(index)] = 0;
    int count = 0;
    for (int& place : places)
        if (place == 0) place = count++;
    MoveVertices(places);
}

Ref<Mesh> MeshBuilder::GetMesh() const {
    Ref<Mesh> mesh = New<Mesh>("GeneratedMesh");
    // The first four follow the fields of Welded, whose bytes are handed over as they are.
    std::vector<VertexElement> layout{{VertexAttribute::Position, VertexFormat::Float32, 3},
                                      {VertexAttribute::Normal, VertexFormat::Float32, 3},
                                      {VertexAttribute::Uv0, VertexFormat::Float32, 2},
                                      {VertexAttribute::Uv1, VertexFormat::Float32, 2}};
    bool hasTangents = tangents.size() > 1;
    if (hasTangents) layout.push_back({VertexAttribute::Tangent, VertexFormat::Float32, 4, 1});
    if (isPainted) {
        layout.push_back({VertexAttribute::Color, VertexFormat::UNorm8, 4, 2});
        layout.push_back({VertexAttribute::Surface, VertexFormat::UNorm8, 4, 2});
    }
    mesh->SetLayout(VertCount(), layout);
    mesh->SetVertexData(std::as_bytes(std::span(welded)));
    if (hasTangents) mesh->SetVertexData(std::as_bytes(std::span(tangents)), 1);
    if (isPainted) mesh->SetVertexData(std::as_bytes(std::span(paints)), 2);

    std::vector<int> indices;
    mesh->SetSubMeshCount(int(subIndices.size()));
    for (std::size_t i = 0; i < subIndices.size(); i++) {
        mesh->SetSubMesh(int(i), {.start = int(indices.size()), .count = int(subIndices[i].size())});
        indices.insert(indices.end(), subIndices[i].begin(), subIndices[i].end());
    }
    mesh->SetIndexLayout(int(indices.size()), IndexFormat::UInt32);
    mesh->SetIndexData(std::as_bytes(std::span(indices)));
    mesh->RecalculateBounds();
    return mesh;
}

void MeshBuilder::Clear() {
    welded.clear();
    tangents.clear();
    paints.clear();
    subIndices.clear();
    dict.clear();
}

}  // namespace Zelk
