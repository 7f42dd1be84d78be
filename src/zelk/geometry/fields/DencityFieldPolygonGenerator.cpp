/*
 * Turns a density grid and a threshold into triangles, outlines and walls along those outlines.
 * The pattern of corners inside a cell picks a row of a table, which says what vertices to make
 * and how to join them. Cells are walked from the upper right to the lower left, so that a cell
 * finds the vertices it shares with its neighbours in a map that AddVertex fills. The outline
 * links are set along with the triangles; AddOutlines follows them and has to run last.
 */
#include "zelk/geometry/fields/DencityFieldPolygonGenerator.h"

namespace Zelk {
namespace {

/// The corners and edges of a cell. "Top" is its lower side: rows are counted as in a picture.
enum Part { LT, RT, LB, RB, T, L, R, B, None };

struct PartPlace {
    /// The grid's corner that the part belongs to, from the cell's first corner.
    int x, y;
    /// 0 for the corner, 1 for its edge to the right, 2 for that up.
    int slot;
    /// Of an edge.
    Part from, to;
};
// Indexed by Part, so the rows must keep the order of the enum. The four corners come first, which
// lets ReadCell count from 0 to 3.
constexpr PartPlace places[] = {{0, 0, 0, LT, LT}, {1, 0, 0, RT, RT}, {0, 1, 0, LB, LB}, {1, 1, 0, RB, RB},
                                {0, 0, 1, LT, RT}, {0, 0, 2, LT, LB}, {1, 0, 2, RT, RB}, {0, 1, 1, LB, RB}};

/// What a cell is made of, by which of its corners are inside: 1 for LT, 2 for RT, 4 for LB, 8 for RB.
struct Filling {
    /// Vertices that are new; cells that come before have made the others.
    std::array<Part, 3> made;
    // Where the first two vertices of a triangle both lie on edges, the line between them becomes
    // a piece of outline, so a triangle can't be rotated freely. With just LT inside, {L, T, LT}
    // gives an outline from L to T.
    std::array<std::array<Part, 3>, 3> triangles;
};
constexpr std::array<Part, 3> none{None, None, None};
// The row is the sum of those numbers: RT and RB inside give 2 + 8 = 10. New vertices may be LT, T
// and L, nothing else.
constexpr Filling fillings[] = {
    {none, {none, none, none}},
    {{L, T, LT}, {{{L, T, LT}, none, none}}},
    {{T, None, None}, {{{T, R, RT}, none, none}}},
    {{L, LT, None}, {{{L, R, RT}, {RT, LT, L}, none}}},
    {{L, None, None}, {{{B, L, LB}, none, none}}},
    {{LT, T, None}, {{{B, T, LT}, {LT, LB, B}, none}}},
    {{L, T, None}, {{{T, R, RT}, {B, L, LB}, none}}},
    {{LT, None, None}, {{{B, R, RT}, {B, RT, LT}, {B, LT, LB}}}},
    {none, {{{R, B, RB}, none, none}}},
    {{L, LT, T}, {{{L, T, LT}, {R, B, RB}, none}}},
    {{T, None, None}, {{{T, B, RB}, {RB, RT, T}, none}}},
    {{L, LT, None}, {{{L, B, RB}, {L, RB, RT}, {L, RT, LT}}}},
    {{L, None, None}, {{{R, L, LB}, {LB, RB, R}, none}}},
    {{LT, T, None}, {{{R, T, LT}, {R, LT, LB}, {R, LB, RB}}}},
    {{L, T, None}, {{{T, L, RB}, {L, LB, RB}, {RT, T, RB}}}},
    {{LT, None, None}, {{{LT, LB, RB}, {RB, RT, LT}, none}}},
    // Full cells take turns, so that their diagonals make no long lines.
    {{LT, None, None}, {{{LB, RB, RT}, {RT, LT, LB}, none}}},
};

}  // namespace

struct DencityFieldPolygonGenerator::Cell {
    int x, y;
    float dencities[4];
    bool isInside[4];
};

DencityFieldPolygonGenerator::Cell DencityFieldPolygonGenerator::ReadCell(int x, int y) const {
    Cell cell{x, y, {}, {}};
    for (int corner = 0; corner < 4; corner++) {
        float dencity = dencityField.GetDencity(Vector2Int{x + places[corner].x, y + places[corner].y});
        cell.dencities[corner] = dencity;
        // A density equal to the threshold counts as outside.
        cell.isInside[corner] = dencity > current_threshold_;
    }
    return cell;
}

// Neighbours reach the same entry by different parts: R of cell (2, 5) and L of cell (3, 5) both
// lead to corner (3, 5), slot 2. Entries of earlier runs aren't erased, so one means something
// only after AddVertex has written it in this run.
std::uint16_t& DencityFieldPolygonGenerator::VertexAt(const Cell& cell, int part) {
    const PartPlace& place = places[part];
    int corner = dencityField.Cells().IndexOf({cell.x + place.x, cell.y + place.y});
    return vertexMap[std::size_t(corner) * 3 + std::size_t(place.slot)];
}

void DencityFieldPolygonGenerator::Clear() {
    result_vertices_.clear();
    result_vertices_params_.clear();
    result_triangles_.clear();
    shapes_.clear();
    result_side_vertices_.clear();
    result_side_triangles_.clear();
}

void DencityFieldPolygonGenerator::AddVertex(const Cell& cell, int part) {
    // Indices 0 to 65535 fit the 16 bits of the map, so the 65536th vertex still gets in and the
    // next one throws. The results are emptied first, so that no half polygon stays behind.
    if (result_vertices_.size() > 0xFFFF) {
        Clear();
        throw InvalidOperationError("GeneratePolygon: more than 65536 vertices");
    }
    const PartPlace& place = places[part];
    float from = cell.dencities[place.from], to = cell.dencities[place.to];
    // How far along the edge the threshold is crossed: from 0.9 to 0.1 with a threshold of 0.7, t
    // is 0.2 / 0.8 = 0.25. Edges are asked for only when their ends lie on different sides, so the
    // divisor isn't zero; a corner has equal ends and needs the fixed 0.
    float t = place.slot == 0 ? 0 : (from - current_threshold_) / (from - to);
    int x = cell.x + place.x, y = cell.y + place.y;
    Vector2 position = dencityField.Cells().Restore(
        Vector2{float(x) + (place.slot == 1 ? t : 0), float(y) + (place.slot == 2 ? t : 0)});
    Vector2 normal = place.slot == 0 ? dencityField.GetCellNormal2(x, y) : dencityField.GetNormal2(position);
    VertexAt(cell, part) = std::uint16_t(result_vertices_.size());
    result_vertices_.push_back(
        {{position.x, position.y, from + (to - from) * t}, {_Float16(normal.x), _Float16(normal.y)}});
    result_vertices_params_.emplace_back();
}

void DencityFieldPolygonGenerator::GeneratePolygon(const IntRect& irect) {
    Vector2Int cells = dencityField.Cells().CellNum();
    if (irect.min.x < 0 || irect.min.y < 0 || irect.max.x > cells.x || irect.max.y > cells.y)
        throw ArgumentOutOfRangeError("GeneratePolygon: the rectangle reaches beyond the field");
    Clear();
    // A cell also needs the corners to its right and above, so with max.x at 10 the last cell is
    // 8. A rectangle less than two corners wide or high leaves the results empty.
    int lastX = irect.max.x - 2, lastY = irect.max.y - 2;
    if (lastX < irect.min.x || lastY < irect.min.y) return;
    vertexMap.resize(std::size_t(dencityField.Cells().CellCount()) * 3);

    // Each cell makes the vertices at its lower left; beyond the last cells there is nobody to make the
    // others.
    auto addBorder = [&](int x, int y) {
        Cell cell = ReadCell(x, y);
        for (int edge : {R, B})
            if (cell.isInside[places[edge].from] != cell.isInside[places[edge].to]) AddVertex(cell, edge);
        for (int corner : {RT, LB, RB})
            if (cell.isInside[corner]) AddVertex(cell, corner);
    };
    for (int y = 0; y <= lastY; y++) addBorder(lastX, y);
    for (int x = 0; x <= lastX; x++) addBorder(x, lastY);

    for (int y = lastY; y >= irect.min.y; y--)
        for (int x = lastX; x >= irect.min.x; x--) {
            Cell cell = ReadCell(x, y);
            int kind =
                cell.isInside[LT] + 2 * cell.isInside[RT] + 4 * cell.isInside[LB] + 8 * cell.isInside[RB];
            if (kind == 15 && (x + y) % 2 != 0) kind = 16;
            for (Part part : fillings[kind].made)
                if (part != None) AddVertex(cell, part);
            for (const std::array<Part, 3>& triangle : fillings[kind].triangles) {
                if (triangle == none) continue;
                int a = VertexAt(cell, triangle[0]), b = VertexAt(cell, triangle[1]);
                result_triangles_.push_back({a, b, VertexAt(cell, triangle[2])});
                // From one edge of the cell to another runs the outline.
                if (places[triangle[0]].slot == 0 || places[triangle[1]].slot == 0) continue;
                result_vertices_params_[std::size_t(a)].next = b;
                result_vertices_params_[std::size_t(b)].prev = a;
            }
        }
    AddOutlines();
}

void DencityFieldPolygonGenerator::AddOutlines() {
    // Open ones have a beginning; in the others, any vertex will do.
    for (bool looped : {false, true})
        for (int v = 0; v < result_vertex_count(); v++) {
            const VertexParams& params = result_vertices_params_[std::size_t(v)];
            // The edge number is negative until an outline has reached the vertex, so after the
            // open ones are done the second pass finds only rings.
            if (params.next >= 0 && params.edge_number < 0 && (looped || params.prev < 0))
                AddOutline(v, looped);
        }
}

void DencityFieldPolygonGenerator::AddOutline(int begin, bool looped) {
    int first = result_side_vertex_count(), count = 0;
    // Ends at -1 or back at the beginning; the count lets the first step through, where v still
    // equals begin.
    for (int v = begin; v >= 0 && (v != begin || count == 0); v = result_shape_next(v)) {
        result_vertices_params_[std::size_t(v)].edge_number = count++;
        result_side_vertices_.insert(result_side_vertices_.end(), {v, v});
    }
    shapes_.push_back({begin, looped, count});
    // A ring needs one more piece of wall to close it: with 3 vertices, the last piece joins 2 to
    // (2 + 1) % 3 = 0.
    for (int i = 0; i < (looped ? count : count - 1); i++) {
        int here = first + 2 * i, next = first + 2 * ((i + 1) % count);
        result_side_triangles_.push_back({next, here, here + 1});
        result_side_triangles_.push_back({next, here + 1, next + 1});
    }
}

Vector2 DencityFieldPolygonGenerator::result_normal2(int i) const {
    const Vertex& vertex = result_vertices_.at(std::size_t(i));
    return {float(vertex.n[0]), float(vertex.n[1])};
}

Ref<Mesh> DencityFieldPolygonGenerator::GeneratePolygon() {
    GeneratePolygon({{}, dencityField.Cells().CellNum()});
    Ref<Mesh> mesh = New<Mesh>("DencityField");
    mesh->SetLayout(result_vertex_count(), Vertex::layout);
    mesh->SetVertexData(std::as_bytes(std::span(result_vertices_)));
    std::vector<std::uint16_t> indices;
    // Narrowing loses nothing, since AddVertex throws before an index can pass 65535.
    for (const Triangle& triangle : result_triangles_)
        for (int corner : {triangle.a, triangle.b, triangle.c}) indices.push_back(std::uint16_t(corner));
    mesh->SetIndexLayout(int(indices.size()), IndexFormat::UInt16);
    mesh->SetIndexData(std::as_bytes(std::span(indices)));
    mesh->SetSubMesh(0, {.count = int(indices.size())});
    mesh->RecalculateBounds();
    return mesh;
}

}  // namespace Zelk
