/*
 * Checks grids, density fields, flow fields and the surfaces made from them, on cases small enough
 * to work out by hand. The tests of outlines and walls read what the generator kept from its last
 * GeneratePolygon, so that call has to come after the last change to the field. The tests of
 * MarchingCubes share a fixture, which gives each of them a new grid and an empty mesh.
 */
#include <gtest/gtest.h>

#include "engine/graphics/Texture2D.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/geometry/TriangulatorXY.h"
#include "zelk/geometry/fields/CPUFlowField.h"
#include "zelk/geometry/fields/DencityFieldPolygonGenerator.h"
#include "zelk/geometry/fields/MarchingCubes.h"
#include "zelk/geometry/tests/MeshMeasures.h"

namespace Zelk {
namespace {

constexpr float nan = std::numeric_limits<float>::quiet_NaN();

TEST(CellFieldRect, PositionsAndCells) {
    // The corners come in mixed order, and the grid still starts at 0 and has steps of 0.1.
    CellFieldRect cells({10, 0}, {0, 10}, {100, 100});
    EXPECT_TRUE(AreClose(cells.Step(), Vector2{0.1f, 0.1f}));
    EXPECT_TRUE(AreClose(cells.Restore(Vector2Int{99, 99}), Vector2{9.9f, 9.9f}));
    EXPECT_EQ(cells.DivisionI({9.95f, 9.95f}), (Vector2Int{99, 99}));
    // Such numbers do not fit into an int, or lie beyond the grid. Converting them unchecked would
    // be undefined in C++, so the result has to be a cell that counts as out of range.
    for (Vector2 far : {Vector2{1e30f, 5}, Vector2{5, -1e30f}, Vector2{nan, 5}, Vector2{11, 5}})
        EXPECT_TRUE(cells.IsOutOfRange(cells.DivisionI(far)));
    EXPECT_THROW(CellFieldRect({}, {1, 1}, {0, 4}), ArgumentOutOfRangeError);

    auto range = [](CellFieldRect::CellRange found) {
        return std::vector{found.min.x, found.min.y, found.max.x, found.max.y};
    };
    // The last cell belongs to the range: x from 2.05 to 3.05 touches cells 20 to 30, and a height
    // of 0 still touches row 30. A margin of {1, 0.1} widens that to 1.05 to 4.05 and 2.95 to
    // 3.15.
    EXPECT_EQ(range(cells.CalcCellRange({2.05f, 3.05f, 1, 0})), (std::vector{20, 30, 30, 30}));
    EXPECT_EQ(range(cells.CalcCellRange({2.05f, 3.05f, 1, 0}, {1, 0.1f})), (std::vector{10, 29, 40, 31}));
    // From 7.05 to 11.05 and from -1.95 to 2.05, cut off at the border of the grid.
    EXPECT_EQ(range(cells.CalcCellRange({9.05f, 0.05f}, 2)), (std::vector{70, 0, 99, 20}));
}

TEST(CPUDencityField, HillsAndSlopes) {
    CPUDencityField field({0, 0}, {10, 10}, {100, 100});
    field.SetDencity({3, 3}, 3, 1);
    EXPECT_NEAR(field.GetDencity(Vector2Int{30, 30}), 1, 0.0001f);
    EXPECT_EQ(field.GetDencity(Vector2Int{60, 30}), 0);
    // Halfway to the rim the density is 1 - 0.5 * 0.5 = 0.75, where a straight slope would have
    // 0.5.
    EXPECT_NEAR(field.GetDencity(Vector2{4.5f, 3}), 0.75f, 0.001f);
    // The normal points to where it gets thinner. One cell to the left of 4 the density is 0.91,
    // one to the right 0.866, a fall of about 0.044.
    EXPECT_GT(field.GetNormal2({4, 3}).x, 0.04f);
    EXPECT_NEAR(Length(field.GetNormal({4, 4})), 1, 0.0001f);
    EXPECT_EQ(field.GetCellNormal2(0, 5), Vector2());
    // Written over, not added up.
    field.SetDencity({3, 3}, 3, 0.5f);
    EXPECT_NEAR(field.GetDencity(Vector2{4.5f, 3}), 0.375f, 0.001f);
    // Brushes end at the border, and reads beyond it give nothing.
    field.SetDencity({-1, 20}, 12, 1);
    for (Vector2 outside : {Vector2{9.95f, 9.95f}, Vector2{-1, 5}, Vector2{nan, nan}})
        EXPECT_EQ(field.GetDencity(outside), 0);
    EXPECT_THROW(field.SetDencity(0, 100, 1), IndexOutOfRangeError);
    Ref<Texture2D> picture = field.CreateGrayScale();
    EXPECT_EQ(picture->Width(), 100);
}

// Counts clockwise triangles as positive, so one that is turned over lowers the sum. The corners
// (0, 0), (0, 1), (1, 0) have a cross product of -1 and give 0.5.
float Area(const Mesh& mesh) {
    std::vector<Vector3> corners = Corners(mesh);
    float area = 0;
    for (std::size_t i = 0; i < corners.size(); i += 3)
        area += Cross(corners[i + 1] - corners[i], corners[i + 2] - corners[i]).z / -2;
    return area;
}

TEST(DencityFieldPolygonGenerator, FillsWhatIsDense) {
    CPUDencityField field({0, 0}, {10, 10}, {10, 10});
    DencityFieldPolygonGenerator generator(field);
    generator.SetThreshold(0.5f);
    EXPECT_EQ(generator.GeneratePolygon()->VertexCount(), 0);

    // With one dense point the outline crosses halfway to its four neighbours, at 4.5 and 5.5.
    // That is a diamond with diagonals of 1 and an area of 0.5: four triangles that share the
    // point in the middle.
    field.SetDencity(5, 5, 1);
    Ref<Mesh> one = generator.GeneratePolygon();
    EXPECT_EQ(generator.result_triangle_count(), 4);
    EXPECT_EQ(generator.result_vertex_count(), 5);
    EXPECT_NEAR(Area(*one), 0.5f, 0.0001f);
    EXPECT_EQ(one->GetBounds().Min(), Vector3(4.5f, 4.5f, 0.5f));

    // Ten by ten points have 9 * 9 = 81 squares between them, with two triangles each.
    for (int cell = 0; cell < 100; cell++) field.SetDencity(cell, 1);
    EXPECT_NEAR(Area(*generator.GeneratePolygon()), 81, 0.0001f);
    EXPECT_EQ(generator.result_triangle_count(), 2 * 81);
    // The upper end does not belong to the range: columns 2 to 4 and rows 3 and 4 leave two
    // squares.
    generator.GeneratePolygon({{2, 3}, {5, 5}});
    EXPECT_EQ(generator.result_triangle_count(), 2 * 2 * 1);
    EXPECT_THROW(generator.GeneratePolygon({{0, 0}, {11, 5}}), ArgumentOutOfRangeError);
}

TEST(DencityFieldPolygonGenerator, EveryCellMeetsItsNeighbours) {
    // All ways in which the corners of a cell can be inside, beside each other.
    CPUDencityField field({0, 0}, {34, 34}, {34, 34});
    unsigned random = 1;
    float dense = 0;
    for (int y = 1; y < 33; y++)
        for (int x = 1; x < 33; x++) {
            // Wraps round on overflow, which unsigned numbers may do. The highest bit is taken
            // because the low ones of such a generator repeat after a few steps.
            random = random * 1664525 + 1013904223;
            field.SetDencity(x, y, float(random >> 31));
        }
    DencityFieldPolygonGenerator generator(field);
    generator.SetThreshold(0.5f);
    Ref<Mesh> mesh = generator.GeneratePolygon();
    // By how many corners of a cell are inside; two that lie across make two triangles.
    for (int y = 0; y < 33; y++)
        for (int x = 0; x < 33; x++) {
            auto at = [&](int u, int v) { return field.GetDencity(Vector2Int{x + u, y + v}) > 0.5f; };
            int count = at(0, 0) + at(1, 0) + at(0, 1) + at(1, 1);
            bool isAcross = count == 2 && at(0, 0) == at(1, 1);
            // Densities are 0 or 1, so the outline crosses edges in their middle. One corner
            // inside makes a triangle of 0.5 * 0.5 / 2 = 0.125, two side by side half a cell, and
            // three leave 1 - 0.125.
            dense += isAcross ? 0.25f : std::array{0.f, 0.125f, 0.5f, 0.875f, 1.f}[std::size_t(count)];
        }
    EXPECT_NEAR(Area(*mesh), dense, 0.001f);
}

TEST(DencityFieldPolygonGenerator, OutlinesGoRoundWhatIsDense) {
    CPUDencityField field({0, 0}, {40, 40}, {40, 40});
    field.SetDencity({20, 20}, 12, 1);
    field.SetDencity({20, 20}, 4, 0);  // A hole.
    field.SetDencity({0, 36}, 3, 1);   // Reaches over the border.
    DencityFieldPolygonGenerator generator(field);
    generator.SetThreshold(0.3f);
    generator.GeneratePolygon();

    std::vector<float> areas;
    for (int n = 0; n < generator.result_shape_num(); n++) {
        // Follows the links from the first vertex. After as many steps as the outline has
        // vertices, a closed one is back at its start and an open one has arrived at -1.
        std::vector<Vector2> outline;
        int v = generator.result_shape_begin(n);
        for (int i = 0; i < generator.result_shape_vertex_count(n); i++) {
            EXPECT_EQ(generator.result_shape_edge_number(v), i);
            outline.push_back(generator.result_vertex2(v));
            int next = generator.result_shape_next(v);
            EXPECT_TRUE(next < 0 || generator.result_shape_prev(next) == v);
            v = next;
        }
        EXPECT_EQ(v, generator.is_result_shape_looped(n) ? generator.result_shape_begin(n) : -1);
        areas.push_back(TriangulatorXY::Area(std::span<const Vector2>(outline)));
    }
    ASSERT_EQ(areas.size(), 3u);
    EXPECT_FALSE(generator.is_result_shape_looped(0));
    std::ranges::sort(areas);
    // The density falls to 0.3 where the square of the distance is 0.7 * 12 * 12. The outer
    // outline runs clockwise and has a negative area, the hole runs the other way, and the small
    // open one lies between them after sorting.
    EXPECT_NEAR(areas[0], -pi * 12 * 12 * 0.7f, 10) << "clockwise";
    EXPECT_GT(areas[2], pi * 3 * 3) << "the hole";

    // With the walls, what is dense becomes a solid.
    field.SetDencity({0, 36}, 4, 0);
    // The piece at the border had to go first: its outline is open, so its walls would leave a
    // gap.
    float area = Area(*generator.GeneratePolygon());
    std::vector<Vector3> places;
    std::vector<int> triangles;
    auto add = [&](int a, int b, int c) { triangles.insert(triangles.end(), {a, b, c}); };
    for (float z : {0.f, 2.f})
        for (int i = 0; i < generator.result_vertex_count(); i++)
            places.push_back({generator.result_vertex2(i).x, generator.result_vertex2(i).y, z});
    // The corners lie in three blocks: the front at z 0, the back at z 2 from index back on, and
    // those of the walls from sides on.
    int back = generator.result_vertex_count(), sides = 2 * back;
    for (int i = 0; i < generator.result_triangle_count(); i++) {
        auto [a, b, c] = generator.result_triangle(i);
        add(a, b, c);
        // The other way round, so that the back faces away from the front.
        add(back + c, back + b, back + a);
    }
    for (int i = 0; i < generator.result_side_vertex_count(); i++) {
        Vector3 place = generator.result_side_vertex(i);
        // Vertices of the walls come in pairs, the even one in front and the odd one behind.
        places.push_back({place.x, place.y, i % 2 == 0 ? 0.f : 2.f});
    }
    for (int i = 0; i < generator.result_side_triangle_count(); i++) {
        auto [a, b, c] = generator.result_side_triangle(i);
        add(sides + a, sides + b, sides + c);
    }
    Ref<Mesh> solid = New<Mesh>();
    solid->Set(VertexAttribute::Position, places);
    solid->SetTriangles(triangles);
    EXPECT_TRUE(IsClosed(*solid));
    EXPECT_NEAR(Volume(*solid), 2 * area, 0.1f);
}

TEST(DencityFieldPolygonGenerator, TallAndLargeFields) {
    CPUDencityField tall({0, 0}, {2, 5000}, {2, 5000});
    for (int cell = 0; cell < 10000; cell++) tall.SetDencity(cell, 1);
    // Two columns of 5000 points enclose a strip 1 wide and 4999 long.
    EXPECT_NEAR(Area(*DencityFieldPolygonGenerator(tall).GeneratePolygon()), 4999, 1);

    CPUDencityField large({0, 0}, {1, 1}, {260, 260});
    for (int cell = 0; cell < 260 * 260; cell++) large.SetDencity(cell, 1);
    DencityFieldPolygonGenerator generator(large);
    // 67600 dense points are more than the generator takes. After it has refused, no part of a
    // result is left.
    EXPECT_THROW(generator.GeneratePolygon(), InvalidOperationError);
    EXPECT_EQ(generator.result_triangle_count(), 0);
}

TEST(CPUFlowField, FlowsRoundWalls) {
    CPUFlowField field({0, 0}, {32, 32}, {32, 32});
    field.SetDampingFactor(1);
    // A wall with a gap at its upper end.
    for (int y = 0; y < 24; y++) field.SetBoundary(16 + y * 32);
    for (int i = 0; i < 400; i++) {
        field.AddFlow({8, 8}, 5, {0.05f, 0});
        field.Update();
    }
    EXPECT_EQ(field.Vel4Cells({16, 8}).x, 0);
    EXPECT_GT(field.Vel4Cells({8, 8}).x, 0.1f);
    // It turns upward before the wall, and some of it comes through the gap.
    EXPECT_GT(field.Vel4Cells({14, 14}).y, 0.005f);
    EXPECT_GT(std::abs(field.Vel4Cells({16, 27}).x), 0.0005f);
    EXPECT_LT(Length(field.Vel4Cells({8, 8})), 100);

    // Keeps the speeds of this moment. The last check shows that they did not change along with
    // the field.
    VelOnly before = field;
    Vector2 old = field.Vel4Cells({8, 8});
    // A wall that comes later stops what flows there, for good.
    field.SetBoundaryTempolary({8, 8});
    // Twice, because a speed that was merely hidden could come back in the second step.
    for (int i = 0; i < 2; i++) {
        field.Update();
        EXPECT_EQ(field.Vel4Cells({8, 8}), Vector2());
    }
    EXPECT_EQ(before.Vel4Cells({8, 8}), old);
}

TEST(CPUFlowField, BrushesAndReads) {
    CPUFlowField field({0, 0}, {20, 20}, {20, 20});
    field.AddFlowIn({10, 10}, 5, 2);
    EXPECT_EQ(field.Vel4Cells({10, 10}), Vector2());
    // At a distance of 2 from the middle, 1 - 2 / 5 = 0.6 of the speed is left, and it points
    // inward from both sides. The middle itself has no direction and gets none.
    EXPECT_NEAR(field.Vel4Cells({8, 10}).x, 2 * 0.6f, 0.0001f);
    EXPECT_NEAR(field.Vel4Cells({12, 10}).x, -2 * 0.6f, 0.0001f);
    EXPECT_NEAR(field.Vorticity({10, 10}), 0, 0.0001f);

    // A wheel that turns clockwise: to the right above, to the left below.
    CPUFlowField wheel({0, 0}, {20, 20}, {20, 20});
    wheel.AddFlow({10, 12}, 1.5f, {1, 0});
    wheel.AddFlow({10, 8}, 1.5f, {-1, 0});
    // Turning counterclockwise is positive. Here the speed to the right grows upward, which makes
    // it negative.
    EXPECT_LT(wheel.Vorticity({10, 11}) + wheel.Vorticity({10, 9}), -0.5f);
    EXPECT_EQ(wheel.GetForce({10, 12}).x, 1);

    CPUFlowField walls({0, 0}, {4, 4}, {4, 4});
    // With no open cell at all, a step still has to end with finite speeds.
    for (int cell = 0; cell < 16; cell++) walls.SetBoundary(cell);
    walls.AddFlow({2, 2}, 9, {1, 1});
    walls.Update();
    EXPECT_EQ(walls.Vel4Cells({2, 2}), Vector2());
    EXPECT_THROW(walls.SetBoundary(16), IndexOutOfRangeError);
}

TEST(CPUFlowField, HoweverHardItIsStirred) {
    CPUFlowField field({0, 0}, {32, 32}, {32, 32});
    for (int i = 0; i < 600; i++) {
        // Pushes to the right for 100 steps, then to the left for 100, and so on.
        field.AddFlow({16, 16}, 6, {i / 100 % 2 == 0 ? 1.f : -1.f, 0.5f});
        field.Update();
    }
    for (int i = 0; i < 600; i++) field.Update();
    // This also fails for a field that ran away to NaN, since no comparison with NaN holds.
    EXPECT_LT(Length(field.Vel4Cells({16, 16})), 1);
}

struct MarchingCubesTest : testing::Test {
    /// Nothing for a closed surface.
    static Vector3 OpenArea(const Mesh& mesh) {
        std::vector<Vector3> corners = Corners(mesh);
        Vector3 sum;
        // Each cross product is a triangle's normal times twice its area. Over a closed surface
        // they cancel out, while the rim of a hole leaves a rest.
        for (std::size_t i = 0; i < corners.size(); i += 3)
            sum += Cross(corners[i + 1] - corners[i], corners[i + 2] - corners[i]);
        return sum;
    }
    CellFieldBox cells{{-2, -2, -2}, {2, 2, 2}, {40, 40, 40}};
    Ref<Mesh> mesh = New<Mesh>();
};

TEST_F(MarchingCubesTest, ABoxTouchesCellsWithAMargin) {
    // The second vector is half the size: x from -0.25 to 0.25 touches cells 17 to 22. In y the
    // margin makes that 0.75 each way, and in z the range is cut off at the grid.
    auto [low, high] = cells.CalcCellRange({{}, {0.25f, 0.25f, 0.25f}}, {0, 0.5f, 9});
    EXPECT_EQ(low, Vector3Int(17, 12, 0));
    EXPECT_EQ(high, Vector3Int(22, 27, 39));
}

TEST_F(MarchingCubesTest, BallsMeltTogether) {
    MarchingCubes field(cells);
    field.FillMesh(*mesh, 0.47f);
    EXPECT_EQ(mesh->VertexCount(), 0);
    field.Add({-0.5f, 0, 0}, 1);
    EXPECT_EQ(field.Dencity({15, 20, 20}), 1);
    EXPECT_EQ(field.Dencity({26, 20, 20}), 0);
    // What is as dense as the threshold is outside.
    field.FillMesh(*mesh, 1);
    EXPECT_EQ(mesh->VertexCount(), 0);
    field.FillMesh(*mesh, 0.47f);
    EXPECT_TRUE(IsClosed(*mesh));
    float one = Volume(*mesh);
    // The density falls evenly, so it is 0.47 at a distance of 0.53 from the middle.
    EXPECT_NEAR(one, 4 * pi / 3 * 0.53f * 0.53f * 0.53f, 0.02f);
    EXPECT_GT(mesh->Get(VertexAttribute::Normal)[0].x * (mesh->Positions()[0].x + 0.5f), 0);

    field.Add({0.5f, 0, 0}, 1);
    field.FillMesh(*mesh, 0.47f);
    EXPECT_TRUE(IsClosed(*mesh));
    // Midway between the balls each adds 0.5, which together is above the threshold. The bridge
    // that grows there makes them more than two single balls.
    EXPECT_GT(Volume(*mesh), 2.3f * one);
    // Has to name the same center and radius as when it was added, or a rest would stay behind.
    field.Remove({-0.5f, 0, 0}, 1);
    field.FillMesh(*mesh, 0.47f);
    EXPECT_NEAR(Volume(*mesh), one, 0.001f);
}

TEST_F(MarchingCubesTest, TheSurfaceHasNoHolesHoweverItRuns) {
    // Ten times the usual limit, since a mesh that stopped early would be open.
    MarchingCubes field(cells, 3000000);
    Xor128 random(5);
    // Each reaches one corner of the grid, so that neighbours lie inside and outside in all ways.
    for (int i = 0; i < 20000; i++) {
        Vector3Int corner{RandExt::Range(random, 1, 39), RandExt::Range(random, 1, 39),
                          RandExt::Range(random, 1, 39)};
        field.Add(cells.Restore(corner), 0.05f);
    }
    field.FillMesh(*mesh, 0.5f);
    EXPECT_GT(mesh->VertexCount(), 50000);
    EXPECT_LT(Length(OpenArea(*mesh)), 0.01f);
    EXPECT_GT(Volume(*mesh), 0);
}

TEST_F(MarchingCubesTest, ItStopsAtTheLimit) {
    MarchingCubes field(cells, 1000);
    // The surface has a radius of 1.5 * 0.9 = 1.35 and an area of about 23. With cells of 0.1 that
    // needs far more than 1000 indices.
    field.Add({}, 1.5f);
    field.FillMesh(*mesh, 0.1f);
    EXPECT_GT(mesh->Indices().size(), 900u);
    EXPECT_LE(mesh->Indices().size(), 1000u);
}

}  // namespace
}  // namespace Zelk
