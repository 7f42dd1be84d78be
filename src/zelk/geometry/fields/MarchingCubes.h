#pragma once

#include <vector>

#include "engine/graphics/Mesh.h"
#include "zelk/geometry/fields/CellFieldBox.h"

namespace Zelk {

/// Balls in space that melt into each other: a density on the corners of a grid, and the surface around all
/// that is denser than a threshold.
///
///     MarchingCubes field({corner, -corner, {50, 50, 50}});
///     for (const Ball& ball : balls) field.Add(ball.center, ball.radius);
///     field.FillMesh(*mesh, 0.01f);
///
/// A ball that moves is taken away where it was, and added again.
class MarchingCubes {
public:
    /// The mesh has at most so many vertices, and as many indices. Where it would get more, it stops.
    explicit MarchingCubes(const CellFieldBox& cells, int limit = 300000);

    /// A ball is as dense as 1 in its middle, and 0 from its radius on. Densities of several add up.
    void Add(Vector3 center, float radius) { Change(center, radius, 1); }
    void Remove(Vector3 center, float radius) { Change(center, radius, -1); }
    float Dencity(Vector3Int corner) const { return dencities[std::size_t(IndexOf(corner))]; }

    /// Replaces all that the mesh has. Takes no new memory once it had its largest mesh.
    void FillMesh(Mesh& mesh, float threshold);

private:
    struct Vertex {
        Vector3 position;
        Vector3 normal;
    };

    void Change(Vector3 center, float radius, float factor);
    int IndexOf(Vector3Int corner) const;
    void March(float threshold);
    void MarchCube(Vector3Int cube, float threshold);
    int VertexOn(int edge, Vector3Int cube, float threshold);

    CellFieldBox cells;
    std::size_t limit;
    /// From the index of a cube's first corner to its others.
    int corners[8];
    std::vector<float> dencities;
    /// For each corner the vertices on the edges that lead from there along x, y and z; -1 for none.
    std::vector<int> vertexOfEdge;
    std::vector<Vertex> newVertex;
    std::vector<int> newTri;
};

}  // namespace Zelk
