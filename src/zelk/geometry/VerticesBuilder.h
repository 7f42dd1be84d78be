#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/graphics/Mesh.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A vertex with all that most shaders need.
struct PNTVertex {
    Vector3 pos;
    Vector3 normal;
    Vector2 uv;

    static constexpr std::array<VertexElement, 3> layout{{
        {VertexAttribute::Position, VertexFormat::Float32, 3},
        {VertexAttribute::Normal, VertexFormat::Float32, 3},
        {VertexAttribute::Uv0, VertexFormat::Float32, 2},
    }};
};

/// The same with a colour.
struct PNTCVertex {
    Vector3 pos;
    Vector3 normal;
    Color color;
    Vector2 uv;

    static constexpr std::array<VertexElement, 4> layout{{
        {VertexAttribute::Position, VertexFormat::Float32, 3},
        {VertexAttribute::Normal, VertexFormat::Float32, 3},
        {VertexAttribute::Color, VertexFormat::Float32, 4},
        {VertexAttribute::Uv0, VertexFormat::Float32, 2},
    }};
};

/// The corners of a triangle, as places in the list of vertices. Clockwise from the front.
template <class T>
struct Triangle {
    using Index = T;
    T _0 = 0;
    T _1 = 0;
    T _2 = 0;

    bool operator==(const Triangle&) const = default;
};

namespace Detail {

/// The type of the indices in an element of a mesh's list: of a triangle's corners, or of plain indices.
template <class Element>
struct IndexIn {
    using Type = Element;
};
template <class Element>
    requires requires { typename Element::Index; }
struct IndexIn<Element> {
    using Type = typename Element::Index;
};

}  // namespace Detail

/// Collects the vertices of a mesh. V says by its `layout` what its fields mean.
///
///     VerticesBuilder<PNTVertex> vertices(64);
///     vertices.Value.normal = Vector3::Up();
///     for (Vector3 corner : corners) {
///         vertices.Value.pos = corner;
///         vertices.Add();
///     }
///     IndicesBuilder<Triangle<std::uint16_t>> triangles;
///     triangles.Add({0, 1, 2});
///     FillMesh(mesh, vertices, triangles);
template <class V>
class VerticesBuilder {
public:
    explicit VerticesBuilder(int capacity = 0) { Values.reserve(std::size_t(capacity)); }
    VerticesBuilder(VerticesBuilder&&) noexcept = default;
    VerticesBuilder& operator=(VerticesBuilder&&) noexcept = default;

    int Count() const { return int(Values.size()); }
    /// Adds a vertex with what Value holds now.
    void Add() { Values.push_back(Value); }
    void Add(const V& vertex) { Values.push_back(vertex); }

    void SetVertexBufferData(Mesh& mesh) const {
        mesh.SetLayout(Count(), V::layout);
        mesh.SetVertexData(std::as_bytes(std::span(Values)));
    }

    V Value{};
    std::vector<V> Values;
};

/// Collects the triangles of a mesh, or their corners one by one as plain indices. Whether their vertices
/// exist is only checked when the mesh is drawn.
template <class Element>
class IndicesBuilder {
public:
    using Index = typename Detail::IndexIn<Element>::Type;

    explicit IndicesBuilder(int capacity = 0) { Values.reserve(std::size_t(capacity)); }
    IndicesBuilder(IndicesBuilder&&) noexcept = default;
    IndicesBuilder& operator=(IndicesBuilder&&) noexcept = default;

    int Count() const { return int(Values.size()); }
    void Add(const Element& element) { Values.push_back(element); }

    void SetIndexBufferData(Mesh& mesh) const {
        mesh.SetIndexLayout(IndexCount(), indexSize == 2 ? IndexFormat::UInt16 : IndexFormat::UInt32);
        mesh.SetIndexData(std::as_bytes(std::span(Values)));
    }
    /// All of them are the first part of the mesh.
    void SetSubMesh(Mesh& mesh) const { mesh.SetSubMesh(0, {.start = 0, .count = IndexCount()}); }

    std::vector<Element> Values;

private:
    static constexpr std::size_t indexSize = sizeof(Index);
    static_assert(std::integral<Index> && (indexSize == 2 || indexSize == 4));
    int IndexCount() const { return Count() * int(sizeof(Element) / indexSize); }
};

/// Replaces all that the mesh has. More vertices than the indices can name throw an ArgumentOutOfRangeError.
template <class V, class Element>
void FillMesh(Mesh& mesh, const VerticesBuilder<V>& vertices, const IndicesBuilder<Element>& triangles) {
    if (!std::in_range<typename IndicesBuilder<Element>::Index>(std::max(vertices.Count() - 1, 0)))
        throw ArgumentOutOfRangeError("A mesh of " + std::to_string(vertices.Count()) +
                                      " vertices needs larger indices.");
    mesh.Clear();
    vertices.SetVertexBufferData(mesh);
    triangles.SetIndexBufferData(mesh);
    mesh.SetSubMeshCount(1);
    triangles.SetSubMesh(mesh);
    mesh.RecalculateBounds();
}

}  // namespace Zelk
