#pragma once

#include <array>
#include <vector>

#include "engine/graphics/Mesh.h"
#include "geometry/fields/CPUDencityField.h"

namespace Zelk {

/// Fills the part of a density field that is denser than a threshold with triangles, cell by cell, and cuts
/// the cells at its border where the threshold lies.
///
///     DencityFieldPolygonGenerator generator(field);
///     generator.SetThreshold(0.5f);
///     renderer->SetMesh(generator.GeneratePolygon());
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

private:
    struct Cell;

    Cell ReadCell(int x, int y) const;
    std::uint16_t& VertexAt(const Cell& cell, int part);
    void AddVertex(const Cell& cell, int part);

    const CPUDencityField& dencityField;
    float current_threshold_ = 0;
    /// Three for each corner of the grid: of the corner itself, and of the edges to the right and up.
    std::vector<std::uint16_t> vertexMap;
    std::vector<Vertex> result_vertices_;
    std::vector<Triangle> result_triangles_;
};

}  // namespace Zelk
