#include "zelk/geometry/fields/MarchingCubes.h"

#include <array>

namespace Zelk {
namespace {

constexpr Vector3Int cornerPlaces[8] = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0},
                                        {0, 0, 1}, {1, 0, 1}, {1, 1, 1}, {0, 1, 1}};

/// An edge of a cube leads from a corner along an axis to another one.
struct Edge {
    int from, to, axis;
};
constexpr Edge cubeEdges[12] = {{0, 1, 0}, {1, 2, 1}, {3, 2, 0}, {0, 3, 1}, {4, 5, 0}, {5, 6, 1},
                                {7, 6, 0}, {4, 7, 1}, {0, 4, 2}, {1, 5, 2}, {2, 6, 2}, {3, 7, 2}};
/// The corners of each side, all the same way round for somebody outside.
constexpr int sides[6][4] = {{0, 1, 2, 3}, {4, 7, 6, 5}, {0, 4, 5, 1},
                             {3, 2, 6, 7}, {0, 3, 7, 4}, {1, 5, 6, 2}};

constexpr int EdgeBetween(int a, int b) {
    for (int i = 0; i < 12; i++)
        if ((cubeEdges[i].from == a && cubeEdges[i].to == b) ||
            (cubeEdges[i].from == b && cubeEdges[i].to == a))
            return i;
    return -1;
}

using TriangleEdges = std::array<std::int8_t, 16>;

/// For each way in which corners can lie inside (one bit each) the edges on which the corners of triangles
/// lie, three for each, with -1 at the end.
///
/// Where the surface cuts a side, it comes in through one edge and leaves through another, which leads it to
/// the next side. So it runs in rings round the cube, and each ring is filled with a fan. On a side with two
/// opposite corners inside, each of them is cut off by itself, by both cubes that share the side.
constexpr std::array<TriangleEdges, 256> triTable = [] {
    std::array<TriangleEdges, 256> table{};
    for (int kind = 0; kind < 256; kind++) {
        auto isInside = [kind](int corner) { return (kind >> corner & 1) != 0; };
        int next[12];
        std::fill(next, next + 12, -1);
        for (const auto& side : sides)
            for (int i = 0; i < 4; i++) {
                if (!isInside(side[i]) || isInside(side[(i + 1) % 4])) continue;
                int first = i;
                while (isInside(side[(first + 3) % 4])) first = (first + 3) % 4;
                next[EdgeBetween(side[i], side[(i + 1) % 4])] =
                    EdgeBetween(side[(first + 3) % 4], side[first]);
            }
        std::size_t count = 0;
        for (int start = 0; start < 12; start++) {
            if (next[start] < 0) continue;
            int second = std::exchange(next[start], -1), third = std::exchange(next[second], -1);
            while (third != start) {
                for (int edge : {start, second, third}) table[std::size_t(kind)][count++] = std::int8_t(edge);
                second = third;
                third = std::exchange(next[second], -1);
            }
        }
        table[std::size_t(kind)][count] = -1;
    }
    return table;
}();

}  // namespace

MarchingCubes::MarchingCubes(const CellFieldBox& cells, int limit) : cells(cells), limit(std::size_t(limit)) {
    Vector3Int num = cells.CellNum();
    for (int i = 0; i < 8; i++) corners[i] = IndexOf(cornerPlaces[i]);
    dencities.resize(std::size_t(IndexOf(num)) + 1);
    vertexOfEdge.resize(3 * dencities.size());
    newVertex.reserve(this->limit);
    newTri.reserve(this->limit);
}

int MarchingCubes::IndexOf(Vector3Int corner) const {
    Vector3Int num = cells.CellNum();
    return corner.z + (num.z + 1) * (corner.y + (num.y + 1) * corner.x);
}

void MarchingCubes::Change(Vector3 center, float radius, float factor) {
    auto [min, max] = cells.CalcCellRange(center, radius);
    for (int x = min.x; x <= max.x; x++)
        for (int y = min.y; y <= max.y; y++)
            for (int z = min.z; z <= max.z; z++) {
                float squared = SquaredLength(cells.Restore(Vector3Int{x, y, z}) - center);
                if (squared < radius * radius)
                    dencities[std::size_t(IndexOf({x, y, z}))] += factor * (1 - std::sqrt(squared) / radius);
            }
}

void MarchingCubes::FillMesh(Mesh& mesh, float threshold) {
    newVertex.clear();
    newTri.clear();
    std::ranges::fill(vertexOfEdge, -1);
    March(threshold);

    Bounds bounds = newVertex.empty() ? Bounds() : Bounds{newVertex[0].position, {}};
    for (const Vertex& vertex : newVertex) bounds.Encapsulate(vertex.position);
    for (std::size_t i = 0; i < newTri.size(); i += 3) {
        Vertex* triangle[3];
        for (std::size_t k = 0; k < 3; k++) triangle[k] = &newVertex[std::size_t(newTri[i + k])];
        Vector3 normal = Cross(triangle[1]->position - triangle[0]->position,
                               triangle[2]->position - triangle[0]->position);
        for (Vertex* vertex : triangle) vertex->normal += normal;
    }
    for (Vertex& vertex : newVertex) {
        float length = Length(vertex.normal);
        vertex.normal = length > 0 ? vertex.normal / length : Vector3::Up();
    }

    constexpr VertexElement layout[] = {{VertexAttribute::Position}, {VertexAttribute::Normal}};
    mesh.SetLayout(int(newVertex.size()), layout);
    mesh.SetVertexData(std::as_bytes(std::span(newVertex)));
    mesh.SetIndexLayout(int(newTri.size()), IndexFormat::UInt32);
    mesh.SetIndexData(std::as_bytes(std::span(newTri)));
    mesh.SetSubMeshCount(1);
    mesh.SetSubMesh(0, {0, int(newTri.size())});
    mesh.SetBounds(bounds);
}

void MarchingCubes::March(float threshold) {
    Vector3Int num = cells.CellNum();
    for (int x = 0; x < num.x; x++)
        for (int y = 0; y < num.y; y++)
            for (int z = 0; z < num.z; z++) {
                if (std::max(newVertex.size(), newTri.size()) + 15 > limit) return;
                MarchCube({x, y, z}, threshold);
            }
}

void MarchingCubes::MarchCube(Vector3Int cube, float threshold) {
    const float* first = &dencities[std::size_t(IndexOf(cube))];
    unsigned kind = 0;
    for (int i = 0; i < 8; i++) kind |= unsigned(first[corners[i]] > threshold) << i;
    for (const std::int8_t* edge = triTable[kind].data(); *edge >= 0; edge++)
        newTri.push_back(VertexOn(*edge, cube, threshold));
}

int MarchingCubes::VertexOn(int number, Vector3Int cube, float threshold) {
    const Edge& edge = cubeEdges[number];
    int first = IndexOf(cube), from = first + corners[edge.from];
    int& vertex = vertexOfEdge[std::size_t(3 * from + edge.axis)];
    if (vertex >= 0) return vertex;
    float a = dencities[std::size_t(from)], b = dencities[std::size_t(first + corners[edge.to])];
    const Vector3Int& corner = cornerPlaces[edge.from];
    Vector3 place{float(cube.x + corner.x), float(cube.y + corner.y), float(cube.z + corner.z)};
    place[edge.axis] += (threshold - a) / (b - a);
    vertex = int(newVertex.size());
    newVertex.push_back({cells.Restore(place), {}});
    return vertex;
}

}  // namespace Zelk
