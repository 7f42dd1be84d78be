#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "engine/graphics/detail/GpuName.h"
#include "engine/math/Color.h"
#include "engine/math/Shapes.h"

namespace Engine {

template <class T>
class Type;

/// What a number of a vertex means. Shaders know it by the same name.
/// Surface is what a toy is made of: see ToyVertex.
enum class VertexAttribute : std::uint8_t { Position, Normal, Tangent, Color, Uv0, Uv1, Uv2, Uv3, Surface };
constexpr int vertexAttributeCount = 9;

/// How a number is stored. UNorm and SNorm reach the shader as 0 to 1 and -1 to 1, whole numbers as they are.
/// SNorm10 packs x, y and z with 10 bits each and w with 2 into four bytes; its dimension is 4.
enum class VertexFormat : std::uint8_t {
    Float32,
    Float16,
    UNorm8,
    SNorm8,
    UNorm16,
    SNorm16,
    UInt8,
    SInt8,
    UInt16,
    SInt16,
    UInt32,
    SInt32,
    SNorm10,
};

/// One entry of a vertex layout. The vertices of one stream lie one after the other, each with its elements
/// in the order of the layout, without gaps.
struct VertexElement {
    VertexAttribute attribute = VertexAttribute::Position;
    VertexFormat format = VertexFormat::Float32;
    int dimension = 3;
    int stream = 0;

    int Size() const;
    bool operator==(const VertexElement&) const = default;
};
constexpr int vertexStreamCount = 4;

enum class IndexFormat : std::uint8_t { UInt16, UInt32 };
enum class Topology : std::uint8_t { Triangles, Lines };

/// A run of indices that is drawn with one material.
struct SubMesh {
    int start = 0;
    int count = 0;
    Topology topology = Topology::Triangles;

    bool operator==(const SubMesh&) const = default;
};

/// Vertices and triangles. Front faces run clockwise. Fill it either attribute by attribute (Set,
/// SetTriangles) or with bytes in a layout of your own (SetLayout, SetVertexData, SetIndexLayout,
/// SetIndexData, SetSubMesh); what has changed reaches the driver with the next draw.
///
/// With an index beyond the vertices nothing of it is drawn, and the log says so once.
class Mesh final : public Object {
public:
    static const Type<Mesh> type;

    explicit Mesh(std::string_view name = {}) : name(name) {}
    ~Mesh() override;

    const std::string& Name() const { return name; }
    void SetName(std::string_view newName) { name = newName; }
    /// Without vertices, indices and layout, and with one empty sub-mesh.
    void Clear();

    int VertexCount() const { return vertexCount; }
    bool Has(VertexAttribute attribute) const;
    /// One for each vertex; missing numbers read as 0, a missing fourth as 1. Empty when the mesh lacks it.
    std::vector<Vector4> Get(VertexAttribute attribute) const;
    std::vector<Vector3> Positions() const;

    /// Positions decide how many vertices there are, and the bounds; anything else must have as many, or none
    /// to remove the attribute, and throws an ArgumentError otherwise.
    void Set(VertexAttribute attribute, std::span<const Vector2> values);
    void Set(VertexAttribute attribute, std::span<const Vector3> values);
    void Set(VertexAttribute attribute, std::span<const Vector4> values);
    void Set(VertexAttribute attribute, std::span<const Color32> values);

    /// Three for each triangle. Adds sub-meshes as needed.
    void SetTriangles(std::span<const int> indices, int subMesh = 0);
    void SetIndices(std::span<const int> indices, Topology topology, int subMesh = 0);
    std::vector<int> Indices(int subMesh = 0) const;

    int SubMeshCount() const { return int(subMeshes.size()); }
    void SetSubMeshCount(int count);
    const SubMesh& GetSubMesh(int index) const;
    void SetSubMesh(int index, const SubMesh& subMesh);

    // Raw data.
    const std::vector<VertexElement>& Layout() const { return layout; }
    /// Keeps no earlier vertices. New ones are zero until set.
    void SetLayout(int count, std::span<const VertexElement> elements);
    std::span<const std::byte> VertexData(int stream = 0) const { return streams[stream]; }
    /// `offset` is in bytes.
    void SetVertexData(std::span<const std::byte> data, int stream = 0, int offset = 0);
    IndexFormat GetIndexFormat() const { return indexFormat; }
    void SetIndexLayout(int count, IndexFormat format);
    std::span<const std::byte> IndexData() const { return indexData; }
    void SetIndexData(std::span<const std::byte> data, int offset = 0);

    /// Another number after each change of vertices or indices, and never a smaller one.
    unsigned Version() const { return version; }

    /// The smallest box around all positions; set by hand for shaders that move vertices.
    const Bounds& GetBounds() const { return bounds; }
    void SetBounds(const Bounds& newBounds) { bounds = newBounds; }
    void RecalculateBounds();
    /// Smooth across shared vertices, weighted by the triangles' areas.
    void RecalculateNormals();
    /// From normals and Uv0. The fourth number tells the side of the third axis.
    void RecalculateTangents();

private:
    friend class Detail::GlDevice;
    void OnEnd() override;

    void MarkStale(bool& part) {
        part = true;
        version++;
    }
    void Write(VertexAttribute attribute, VertexFormat format, int dimension, const void* values,
               std::size_t count);
    void Relayout(int count, std::vector<VertexElement> elements);
    int IndexCount() const;
    std::uint32_t Index(int place) const;
    template <class Function>
    void ForEachTriangle(Function function) const;

    std::string name;
    std::vector<VertexElement> layout;
    int vertexCount = 0;
    std::vector<std::byte> streams[vertexStreamCount];
    IndexFormat indexFormat = IndexFormat::UInt16;
    std::vector<std::byte> indexData;
    std::vector<SubMesh> subMeshes{1};
    Bounds bounds;

    unsigned version = 0;
    Detail::GpuMesh gpu;
};

}  // namespace Engine
