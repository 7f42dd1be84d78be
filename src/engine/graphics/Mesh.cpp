/*
 * Keeps vertices as bytes in up to four streams that a layout describes, with indices and
 * sub-meshes beside them. Changes are made in this memory and mark the matching part of `gpu` as
 * stale. SetLayout and SetIndexLayout size the buffers and fill them with zeros, so raw data comes
 * after them; Set does both steps through Write. Positions come first, since they settle the
 * vertex count that other attributes and SetIndices are checked against. The normals and tangents
 * are worked out from what Get reads back and are stored with Set.
 */
#include "engine/graphics/Mesh.h"

#include <cstring>

#include "engine/base/Errors.h"
#include "engine/base/Type.h"
#include "engine/graphics/detail/GlDevice.h"
#include "engine/graphics/detail/VertexNumbers.h"

namespace Engine {

const Type<Mesh> Mesh::type{"Mesh"};

int VertexElement::Size() const {
    // Bytes of one number, indexed by the value of VertexFormat, so the table has to keep the
    // order of that enum. SNorm10 packs its numbers into 4 bytes whatever the dimension.
    static constexpr int sizes[] = {4, 2, 1, 1, 2, 2, 1, 1, 2, 2, 4, 4};
    return format == VertexFormat::SNorm10 ? 4 : sizes[int(format)] * dimension;
}

Mesh::~Mesh() { Mesh::OnEnd(); }

void Mesh::OnEnd() {
    // Without a device there is nothing to delete, so a mesh may outlive the device.
    if (auto* device = Detail::GlDevice::TryGet()) device->Delete(gpu);
}

void Mesh::Clear() {
    SetLayout(0, {});
    SetIndexLayout(0, IndexFormat::UInt16);
    // One default sub-mesh stays, not none.
    subMeshes.assign(1, {});
    bounds = {};
}

bool Mesh::Has(VertexAttribute attribute) const { return bool(Detail::TryFind(layout, attribute)); }

// Turns any stored format into four floats for each vertex. A missing attribute gives an empty
// list, which RecalculateTangents uses as its test.
std::vector<Vector4> Mesh::Get(VertexAttribute attribute) const {
    Detail::VertexPlace place = Detail::TryFind(layout, attribute);
    if (!place) return {};
    std::vector<Vector4> values(static_cast<std::size_t>(vertexCount));
    const std::byte* next = streams[place.element->stream].data() + place.offset;
    for (Vector4& value : values) {
        value = Detail::ReadNumbers(next, *place.element);
        // Steps over the other attributes in the stream: with offset 12 and stride 24, the third
        // value starts at byte 60.
        next += place.stride;
    }
    return values;
}

std::vector<Vector3> Mesh::Positions() const {
    std::vector<Vector3> positions;
    positions.reserve(std::size_t(vertexCount));
    for (Vector4 position : Get(VertexAttribute::Position)) positions.push_back(position.Xyz());
    return positions;
}

void Mesh::SetLayout(int count, std::span<const VertexElement> elements) {
    unsigned seen = 0;
    for (const VertexElement& element : elements) {
        // One bit for each attribute; the shift binds tighter than the `&`.
        bool isDouble = seen & 1u << int(element.attribute);
        seen |= 1u << int(element.attribute);
        if (isDouble || element.dimension < 1 || element.dimension > 4 || element.stream < 0 ||
            element.stream >= vertexStreamCount)
            throw ArgumentError(
                "Mesh.SetLayout: each attribute stands once, with 1 to 4 numbers, in stream 0 to 3");
    }
    if (count < 0) throw ArgumentOutOfRangeError("Mesh.SetLayout: " + std::to_string(count) + " vertices");
    // Nothing changes before all checks have passed, so a refused layout leaves the mesh as it
    // was.
    vertexCount = count;
    layout.assign(elements.begin(), elements.end());
    // The old contents are lost here; Relayout is the way to keep them. Indices are not touched
    // and may now name vertices that are gone, which ForEachTriangle skips.
    for (int stream = 0; stream < vertexStreamCount; stream++)
        streams[stream].assign(std::size_t(count) * Detail::Stride(layout, stream), std::byte());
    MarkStale(gpu.isLayoutStale);
}

void Mesh::SetVertexData(std::span<const std::byte> data, int stream, int offset) {
    // A negative offset is ruled out before the sum, where it would turn into a huge unsigned
    // number.
    if (stream < 0 || stream >= vertexStreamCount || offset < 0 ||
        offset + data.size() > streams[stream].size())
        throw ArgumentOutOfRangeError("Mesh.SetVertexData: " + std::to_string(data.size()) + " bytes from " +
                                      std::to_string(offset) + " do not fit into stream " +
                                      std::to_string(stream));
    std::copy(data.begin(), data.end(), streams[stream].begin() + offset);
    // The bounds stay as they were, even if these bytes hold positions: RecalculateBounds is then
    // up to the caller.
    MarkStale(gpu.areVerticesStale);
}

void Mesh::SetIndexLayout(int count, IndexFormat format) {
    if (count < 0)
        throw ArgumentOutOfRangeError("Mesh.SetIndexLayout: " + std::to_string(count) + " indices");
    indexFormat = format;
    // Until SetIndexData fills them, all indices are 0. The sub-meshes keep their ranges, even
    // those that no longer fit.
    indexData.assign(std::size_t(count) * (format == IndexFormat::UInt16 ? 2 : 4), std::byte());
    MarkStale(gpu.areIndicesStale);
}

void Mesh::SetIndexData(std::span<const std::byte> data, int offset) {
    // The offset counts bytes: with UInt16, index 10 starts at 20. The indices themselves are not
    // compared with the vertex count here, unlike in SetIndices.
    if (offset < 0 || offset + data.size() > indexData.size())
        throw ArgumentOutOfRangeError("Mesh.SetIndexData: " + std::to_string(data.size()) + " bytes from " +
                                      std::to_string(offset) + " do not fit");
    std::copy(data.begin(), data.end(), indexData.begin() + offset);
    MarkStale(gpu.areIndicesStale);
}

void Mesh::Set(VertexAttribute attribute, std::span<const Vector2> values) {
    Write(attribute, VertexFormat::Float32, 2, values.data(), values.size());
}
void Mesh::Set(VertexAttribute attribute, std::span<const Vector3> values) {
    Write(attribute, VertexFormat::Float32, 3, values.data(), values.size());
}
void Mesh::Set(VertexAttribute attribute, std::span<const Vector4> values) {
    Write(attribute, VertexFormat::Float32, 4, values.data(), values.size());
}
void Mesh::Set(VertexAttribute attribute, std::span<const Color32> values) {
    Write(attribute, VertexFormat::UNorm8, 4, values.data(), values.size());
}

// Settles the vertex count, then the layout, then copies the values in. Only positions may change
// the count. An empty list takes the attribute out of the layout, and an empty list of positions
// also leaves the mesh with 0 vertices.
void Mesh::Write(VertexAttribute attribute, VertexFormat format, int dimension, const void* values,
                 std::size_t count) {
    if (attribute == VertexAttribute::Position) {
        // Going from 4 to 6 positions keeps the four old normals and adds two of zeros.
        if (int(count) != vertexCount) Relayout(int(count), layout);
    } else if (count != 0 && int(count) != vertexCount) {
        throw ArgumentError("Mesh.Set: " + std::to_string(count) + " values for " +
                            std::to_string(vertexCount) + " vertices");
    }
    VertexElement wanted{attribute, format, dimension};
    const VertexElement* present = Detail::TryFind(layout, attribute).element;
    // If the attribute is there in the same form, it keeps its stream and offset, and the values
    // are written over the old ones without a new layout.
    if (count == 0 || !present || present->format != format || present->dimension != dimension) {
        std::vector<VertexElement> elements = layout;
        std::erase_if(elements, [&](const VertexElement& element) { return element.attribute == attribute; });
        if (count > 0) elements.push_back(wanted);
        Relayout(vertexCount, elements);
    }
    if (count > 0) {
        // Looked up again because Relayout may have moved the attribute and replaced the streams;
        // `present` may no longer be valid.
        Detail::VertexPlace place = Detail::TryFind(layout, attribute);
        std::byte* next = streams[place.element->stream].data() + place.offset;
        std::size_t size = std::size_t(place.element->Size());
        // The values given are packed, those in the stream lie a stride apart.
        for (std::size_t i = 0; i < count; i++, next += place.stride)
            std::memcpy(next, static_cast<const std::byte*>(values) + i * size, size);
    }
    MarkStale(gpu.areVerticesStale);
    if (attribute == VertexAttribute::Position) RecalculateBounds();
}

/// Other attributes or another number of vertices, keeping what both have.
void Mesh::Relayout(int count, std::vector<VertexElement> elements) {
    std::vector<VertexElement> oldLayout = layout;
    std::vector<std::byte> oldStreams[vertexStreamCount];
    // Takes the old bytes out without copying them, before SetLayout fills the streams with zeros.
    std::swap(oldStreams, streams);
    // Has to be worked out before SetLayout overwrites vertexCount.
    std::size_t kept = std::size_t(std::min(count, vertexCount));
    SetLayout(count, elements);
    for (const VertexElement& element : layout) {
        Detail::VertexPlace from = Detail::TryFind(oldLayout, element.attribute);
        Detail::VertexPlace to = Detail::TryFind(layout, element.attribute);
        // An attribute that is new or differs in any part of its description starts from zeros.
        // Past this line its old and new stream have the same number.
        if (!from || *from.element != element) continue;
        for (std::size_t i = 0; i < kept; i++)
            std::memcpy(&streams[element.stream][i * to.stride + to.offset],
                        &oldStreams[element.stream][i * from.stride + from.offset],
                        std::size_t(element.Size()));
    }
}

const SubMesh& Mesh::GetSubMesh(int index) const {
    if (index < 0 || index >= SubMeshCount())
        throw ArgumentOutOfRangeError("Mesh.GetSubMesh: there is no sub-mesh " + std::to_string(index));
    return subMeshes[index];
}

void Mesh::SetSubMeshCount(int count) {
    if (count < 0) throw ArgumentOutOfRangeError("Mesh.SetSubMeshCount: " + std::to_string(count));
    subMeshes.resize(std::size_t(count));
}

void Mesh::SetSubMesh(int index, const SubMesh& subMesh) {
    // Called only for its range check. What the sub-mesh says of start and count is not checked;
    // those who read it clamp the range.
    GetSubMesh(index);
    subMeshes[index] = subMesh;
}

int Mesh::IndexCount() const { return int(indexData.size()) / (indexFormat == IndexFormat::UInt16 ? 2 : 4); }

// Does not check the place; the callers here keep it below IndexCount.
std::uint32_t Mesh::Index(int place) const {
    if (indexFormat == IndexFormat::UInt16)
        return reinterpret_cast<const std::uint16_t*>(indexData.data())[place];
    return reinterpret_cast<const std::uint32_t*>(indexData.data())[place];
}

std::vector<int> Mesh::Indices(int subMesh) const {
    const SubMesh& part = GetSubMesh(subMesh);
    std::vector<int> result;
    // A range reaching outside the index buffer is cut to what exists: start 4 and count 6 with 8
    // indices gives the places 4 to 7.
    for (int i = std::max(part.start, 0); i < std::min(part.start + part.count, IndexCount()); i++)
        result.push_back(int(Index(i)));
    return result;
}

// An empty list passes and leaves the sub-mesh without triangles.
void Mesh::SetTriangles(std::span<const int> indices, int subMesh) {
    if (indices.size() % 3 != 0)
        throw ArgumentError("Mesh.SetTriangles: " + std::to_string(indices.size()) +
                            " indices make no triangles");
    SetIndices(indices, Topology::Triangles, subMesh);
}

// Builds the whole index buffer anew, because a sub-mesh of another length moves those behind it.
// With 6 and 3 indices, giving the first one 12 moves the start of the second from 6 to 12.
void Mesh::SetIndices(std::span<const int> indices, Topology topology, int subMesh) {
    if (subMesh < 0) throw ArgumentOutOfRangeError("Mesh.SetIndices: sub-mesh " + std::to_string(subMesh));
    for (int index : indices)
        if (index < 0 || index >= vertexCount)
            throw ArgumentOutOfRangeError("Mesh.SetIndices: index " + std::to_string(index) + " of " +
                                          std::to_string(vertexCount) + " vertices");
    // Sub-meshes that were skipped come into being too: setting number 3 on a mesh with one makes
    // four.
    if (subMesh >= SubMeshCount()) SetSubMeshCount(subMesh + 1);
    // The sub-meshes follow each other again, each with what it had.
    std::vector<std::vector<int>> all;
    // All old indices are read before the loop below changes start and count, on which Indices
    // depends.
    for (int i = 0; i < SubMeshCount(); i++) all.push_back(i == subMesh ? std::vector<int>() : Indices(i));
    all[subMesh].assign(indices.begin(), indices.end());
    subMeshes[subMesh].topology = topology;

    std::vector<std::uint32_t> joined;
    for (int i = 0; i < SubMeshCount(); i++) {
        subMeshes[i].start = int(joined.size());
        subMeshes[i].count = int(all[i].size());
        joined.insert(joined.end(), all[i].begin(), all[i].end());
    }
    // With 65536 vertices the highest index is 65535, which still fits into 16 bits.
    if (vertexCount > 65536) {
        SetIndexLayout(int(joined.size()), IndexFormat::UInt32);
        SetIndexData(std::as_bytes(std::span(joined)));
    } else {
        SetIndexLayout(int(joined.size()), IndexFormat::UInt16);
        std::vector<std::uint16_t> small(joined.begin(), joined.end());
        SetIndexData(std::as_bytes(std::span(small)));
    }
}

void Mesh::RecalculateBounds() {
    std::vector<Vector3> positions = Positions();
    bounds = {};
    if (positions.empty()) return;
    // Begins at the first position, not at zero, or the box would always contain the origin: x
    // values of 5 and 7 would give 0 to 7.
    Vector3 min = positions[0], max = positions[0];
    for (Vector3 position : positions)
        for (int axis = 0; axis < 3; axis++) {
            min[axis] = std::min(min[axis], position[axis]);
            max[axis] = std::max(max[axis], position[axis]);
        }
    bounds = Bounds::FromCorners(min, max);
}

/// Calls the function with the three corners of each triangle whose corners exist.
template <class Function>
void Mesh::ForEachTriangle(Function function) const {
    for (const SubMesh& part : subMeshes) {
        if (part.topology != Topology::Triangles) continue;
        int end = std::min(part.start + part.count, IndexCount());
        // Indices left over at the end are ignored: of 8, the triangles at 0 and 3 are used.
        for (int i = std::max(part.start, 0); i + 2 < end; i += 3) {
            std::uint32_t corners[] = {Index(i), Index(i + 1), Index(i + 2)};
            if (*std::max_element(corners, corners + 3) < std::uint32_t(vertexCount)) function(corners);
        }
    }
}

// Each corner adds up the normals of its triangles, larger ones counting more. Vertices at the
// same place are not joined, so an edge stays hard where its vertices are doubled.
void Mesh::RecalculateNormals() {
    std::vector<Vector3> positions = Positions(), normals(positions.size());
    ForEachTriangle([&](const std::uint32_t* corners) {
        Vector3 a = positions[corners[0]];
        // As long as the triangle is large.
        Vector3 normal = Cross(positions[corners[1]] - a, positions[corners[2]] - a);
        for (int i = 0; i < 3; i++) normals[corners[i]] += normal;
    });
    for (Vector3& normal : normals) {
        float length = Length(normal);
        // A vertex without triangles, or whose normals cancel out, points up instead of being
        // divided by zero.
        normal = length > 0 ? normal / length : Vector3::Up();
    }
    Set(VertexAttribute::Normal, normals);
}

// Finds for each vertex the direction in which the first texture coordinate grows, at a right
// angle to the normal. Normals have to be there already, so RecalculateNormals comes first if they
// are to be new.
void Mesh::RecalculateTangents() {
    std::vector<Vector3> positions = Positions(), along(positions.size()), across(positions.size());
    std::vector<Vector4> uvs = Get(VertexAttribute::Uv0), normals = Get(VertexAttribute::Normal);
    if (uvs.empty() || normals.empty())
        throw InvalidOperationError("Mesh.RecalculateTangents: needs Normal and Uv0");
    ForEachTriangle([&](const std::uint32_t* corners) {
        Vector3 edge1 = positions[corners[1]] - positions[corners[0]],
                edge2 = positions[corners[2]] - positions[corners[0]];
        Vector4 uv1 = uvs[corners[1]] - uvs[corners[0]], uv2 = uvs[corners[2]] - uvs[corners[0]];
        float area = uv1.x * uv2.y - uv2.x * uv1.y;
        // The triangle has no area in the texture, so it has no direction to give and would cause
        // a division by zero.
        if (area == 0) return;
        // Solves both edges for the steps along the texture axes. With edge1 (2, 0, 0) for uv (1,
        // 0) and edge2 (0, 0, 2) for uv (0, 1), area is 1, u is (2, 0, 0) and v is (0, 0, 2).
        Vector3 u = (edge1 * uv2.y - edge2 * uv1.y) / area, v = (edge2 * uv1.x - edge1 * uv2.x) / area;
        for (int i = 0; i < 3; i++) {
            along[corners[i]] += u;
            across[corners[i]] += v;
        }
    });
    std::vector<Vector4> tangents(positions.size());
    for (std::size_t i = 0; i < tangents.size(); i++) {
        Vector3 normal = normals[i].Xyz();
        // Takes away the share that runs along the normal, as the sum over several triangles need
        // not lie at a right angle to it.
        Vector3 tangent = Normalized(along[i] - normal * Dot(normal, along[i]));
        // No direction was found, so any one across the normal will do. Up serves unless the
        // normal is nearly vertical itself, where the cross product would come close to zero.
        if (tangent == Vector3())
            tangent = Normalized(Cross(normal, std::abs(normal.y) < .9f ? Vector3::Up() : Vector3::Right()));
        // The sign tells whether the texture is mirrored. In the example above, with normal (0, 1,
        // 0) and tangent (1, 0, 0), the cross product is (0, 0, -1), its dot product with v is -2,
        // and side becomes -1.
        float side = Dot(Cross(normal, tangent), across[i]) < 0 ? -1.f : 1.f;
        tangents[i] = {tangent.x, tangent.y, tangent.z, side};
    }
    Set(VertexAttribute::Tangent, tangents);
}

}  // namespace Engine
