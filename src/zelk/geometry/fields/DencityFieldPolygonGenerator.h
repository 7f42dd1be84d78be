#pragma once

#include <array>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "zelk/geometry/fields/CPUDencityField.h"

namespace Zelk {

/// Fills the part of a density field that is denser than a threshold with triangles, cell by cell, and cuts
/// the cells at its border where the threshold lies.
///
///     DencityFieldPolygonGenerator generator(field);
///     generator.SetThreshold(0.5f);
///     renderer->SetMesh(generator.GeneratePolygon());
///
/// The outlines are there, too: clockwise round what is dense, the other way round holes in it. At the border
/// of the field they are open.
///
/// The field stays with the caller and must outlive the generator.
class DencityFieldPolygonGenerator {
public:
    /// As it lies in the mesh.
    struct Vertex {
        /// The position, with the density as z.
        Vector3 v;
        /// Down the slope.
        _Float16 n[2];

        static constexpr std::array<VertexElement, 2> layout{{
            {VertexAttribute::Position, VertexFormat::Float32, 3},
            {VertexAttribute::Normal, VertexFormat::Float16, 2},
        }};
    };
    /// Clockwise, with x to the right and y up.
    struct Triangle {
        int a, b, c;
        bool operator==(const Triangle&) const = default;
    };

    explicit DencityFieldPolygonGenerator(const CPUDencityField& dencityField) : dencityField(dencityField) {}

    void SetThreshold(float threshold) { current_threshold_ = threshold; }

    /// Between the cells of the rectangle. Replaces earlier results. Throws when there would be more vertices
    /// than a mesh with short indices can have: then smaller rectangles help.
    void GeneratePolygon(const IntRect& irect);
    /// A new mesh of the whole field.
    Ref<Mesh> GeneratePolygon();

    int result_vertex_count() const { return int(result_vertices_.size()); }
    Vector3 result_vertex(int i) const { return result_vertices_.at(std::size_t(i)).v; }
    Vector2 result_vertex2(int i) const { return result_vertex(i).Xy(); }
    Vector2 result_normal2(int i) const;
    int result_triangle_count() const { return int(result_triangles_.size()); }
    Triangle result_triangle(int i) const { return result_triangles_.at(std::size_t(i)); }

    // The outlines, and the vertices along them.

    int result_shape_num() const { return int(shapes_.size()); }
    int result_shape_vertex_count(int n) const { return shapes_.at(std::size_t(n)).count; }
    bool is_result_shape_looped(int n) const { return shapes_.at(std::size_t(n)).looped; }
    int result_shape_begin(int n) const { return shapes_.at(std::size_t(n)).begin; }
    /// -1 at the end of an open outline, and for vertices that are on none.
    int result_shape_next(int v) const { return result_vertices_params_.at(std::size_t(v)).next; }
    int result_shape_prev(int v) const { return result_vertices_params_.at(std::size_t(v)).prev; }
    /// How many vertices of its outline come before it.
    int result_shape_edge_number(int v) const {
        return result_vertices_params_.at(std::size_t(v)).edge_number;
    }

    // A wall along all outlines, for those who make something solid. It has each of their vertices twice:
    // even ones belong to the front, odd ones to the back.

    int result_side_vertex_count() const { return int(result_side_vertices_.size()); }
    Vector3 result_side_vertex(int i) const {
        return result_vertex(result_side_vertices_.at(std::size_t(i)));
    }
    Vector2 result_side_normal2(int i) const {
        return result_normal2(result_side_vertices_.at(std::size_t(i)));
    }
    int result_side_triangle_count() const { return int(result_side_triangles_.size()); }
    /// Of side vertices.
    Triangle result_side_triangle(int i) const { return result_side_triangles_.at(std::size_t(i)); }

private:
    struct Cell;
    /// The place of a vertex in its outline.
    struct VertexParams {
        int prev = -1;
        int next = -1;
        int edge_number = -1;
    };
    struct Shape {
        int begin;
        bool looped;
        int count;
    };

    void Clear();
    Cell ReadCell(int x, int y) const;
    std::uint16_t& VertexAt(const Cell& cell, int part);
    void AddVertex(const Cell& cell, int part);
    void AddOutlines();
    void AddOutline(int begin, bool looped);

    const CPUDencityField& dencityField;
    float current_threshold_ = 0;
    /// Three for each corner of the grid: of the corner itself, and of the edges to the right and up.
    std::vector<std::uint16_t> vertexMap;
    std::vector<Vertex> result_vertices_;
    std::vector<VertexParams> result_vertices_params_;
    std::vector<Triangle> result_triangles_;
    std::vector<Shape> shapes_;
    std::vector<int> result_side_vertices_;
    std::vector<Triangle> result_side_triangles_;
};

}  // namespace Zelk
