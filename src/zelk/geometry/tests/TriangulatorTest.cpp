/*
 * Checks the triangulator against written-out index lists, then by rules that hold for random
 * outlines, and at last with random bytes handed to CheckPolygon. The NoAlloc variants work in
 * lists of the caller: points and indices start at given offsets, and the return value is the end
 * of what was written. Lists that are too short must throw instead of being overrun.
 */
#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "zelk/geometry/fuzz/CheckPolygon.h"
#include "zelk/geometry/tests/RandomPolygon.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

TEST(Triangulator, Outlines) {
    struct {
        const char* name;
        std::vector<Vector2> points;
        bool isCounterClockwise;
        // Three indices to a triangle. Where the outline does not cross itself they run clockwise,
        // whichever way the outline does; without area the list is empty.
        std::vector<int> triangles;
    } const outlines[] = {
        {"none", {}, false, {}},
        {"a line", {{0, 0}, {1, 1}}, false, {}},
        {"a triangle", {{0, 0}, {1, 0}, {0, 1}}, true, {1, 0, 2}},
        {"a square", {{0, 0}, {1, 0}, {1, 1}, {0, 1}}, true, {3, 2, 1, 1, 0, 3}},
        {"the other way round", {{0, 1}, {1, 1}, {1, 0}, {0, 0}}, false, {0, 1, 2, 2, 3, 0}},
        {"no area", {{0, 0}, {1, 1}, {2, 2}, {3, 3}}, false, {}},
        {"a point on an edge", {{0, 0}, {1, 0}, {2, 0}, {0, 2}}, true, {3, 2, 1, 1, 0, 3}},
        {"far away", {{9000, 9000}, {9000.5f, 9000}, {9000, 9000.5f}}, true, {1, 0, 2}},
        {"crossed", {{0, 0}, {4, 4}, {4, 0}, {0, 2}}, false, {3, 2, 1}},
    };
    for (const auto& outline : outlines) {
        SCOPED_TRACE(outline.name);
        // Starts as the opposite of what is expected, so that a call which does not set it is
        // noticed.
        bool isCounterClockwise = !outline.isCounterClockwise;
        EXPECT_EQ(TriangulatorXY::Triangulate(outline.points, isCounterClockwise), outline.triangles);
        EXPECT_EQ(isCounterClockwise, outline.isCounterClockwise);
    }
}

TEST(Triangulator, TrianglesFillTheOutline) {
    std::mt19937 random(1);
    for (int corners = 3; corners < 80; corners++) {
        SCOPED_TRACE(corners);
        std::vector<Vector2> points = RandomPolygon(random, corners);
        bool isCounterClockwise = false;
        std::vector<int> triangles = TriangulatorXY::Triangulate(points, isCounterClockwise);
        // An outline of n corners without crossings splits into n - 2 triangles: 5 corners give 9
        // indices.
        ASSERT_EQ(triangles.size(), std::size_t(3 * (corners - 2)));
        float area = 0;
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            Vector2 triangle[3];
            for (std::size_t j = 0; j < 3; j++) triangle[j] = points[std::size_t(triangles[i + j])];
            float part = TriangulatorXY::Area(std::span<const Vector2>(triangle));
            // Clockwise triangles have a negative area. None may be turned over, or it could
            // cancel out an overlap in the sum.
            EXPECT_LE(part, 0);
            area -= part;
        }
        EXPECT_NEAR(area, std::abs(TriangulatorXY::Area(std::span<const Vector2>(points))), 0.001f);
    }
}

TEST(Triangulator, RimAroundASquare) {
    // Point 0 lies before the outline and must be skipped; the four empty ones at the end take the
    // rim.
    std::vector<Vector3> points{{}, {0, 0, 5}, {1, 0, 5}, {1, 1, 5}, {0, 1, 5}, {}, {}, {}, {}};
    // 2 left free in front, 6 for the square and 24 for the rim, which has two triangles on each
    // of four sides.
    std::vector<int> room(points.size()), indices(2 + 6 + 24);
    EXPECT_EQ(TriangulatorXY::TriangulateWithOutlineNoAlloc(room, points, 1, 4, indices, 2, 0, 7), 32);
    EXPECT_THAT(std::vector(indices.begin() + 2, indices.begin() + 11),
                ElementsAre(4, 3, 2, 2, 1, 4, 1, 2, 5));
    // The last side of the rim closes the ring, from corner 4 back to 1 and from rim point 8 back
    // to 5.
    EXPECT_THAT(std::vector(indices.end() - 6, indices.end()), ElementsAre(4, 1, 8, 1, 5, 8));
    EXPECT_TRUE(AreClose(points[5], Vector3{-0.0707107f, -0.0707107f, 7}));

    // Lying flat, each point keeps its height.
    std::vector<Vector3> flat{{0, 1, 0}, {1, 2, 0}, {1, 3, 1}, {0, 4, 1}, {}, {}, {}, {}};
    std::vector<int> found{42};
    // Appends to the list: 42 stays, and 30 new indices make 31. Going out by the root of 2 along
    // the diagonal moves x and z by 1 each.
    TriangulatorXZ::TriangulateWithOutlineNoAlloc2(room, flat, 0, 4, found, 0, std::sqrt(2.f));
    EXPECT_EQ(found.size(), 31u);
    EXPECT_TRUE(AreClose(flat[6], Vector3{2, 3, 2}));
}

TEST(Triangulator, NeverLeavesItsLists) {
    std::vector<Vector3> points{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}};
    std::vector<int> room(4), indices(12);
    EXPECT_EQ(TriangulatorXY::TriangulateNoAlloc(room, points, 0, 4, indices, 6), 12);
    EXPECT_EQ(TriangulatorXY::TriangulateNoAlloc(room, points, 0, 4, indices, 6, -1),
              6);  // The wrong way round.
    // Six indices from 7 on would need 13 places; in the next line, four points from 1 on would
    // need 5.
    EXPECT_THROW(TriangulatorXY::TriangulateNoAlloc(room, points, 0, 4, indices, 7), IndexOutOfRangeError);
    EXPECT_THROW(TriangulatorXY::TriangulateNoAlloc(room, points, 1, 4, indices, 0), IndexOutOfRangeError);
    EXPECT_THROW(TriangulatorXY::TriangulateNoAlloc({}, points, 0, 4, indices, 0), IndexOutOfRangeError);
    EXPECT_THROW(TriangulatorXY::TriangulateWithOutlineNoAlloc(room, points, 0, 4, indices, 0, 0, 0),
                 IndexOutOfRangeError);

    std::vector<int> found{42};
    EXPECT_THROW(TriangulatorXZ::TriangulateNoAlloc2(room, points, 1, 4, found), IndexOutOfRangeError);
    // A refused call leaves the list as it was, without a half-written tail.
    EXPECT_THAT(found, ElementsAre(42));
}

TEST(Triangulator, TakesAnyOutline) {
    std::mt19937 random(2);
    for (int i = 0; i < 2000; i++) {
        std::vector<std::uint8_t> bytes(random() % 200);
        for (std::uint8_t& byte : bytes) byte = std::uint8_t(random());
        const char* fault = CheckPolygon(bytes.data(), bytes.size());
        ASSERT_EQ(fault, nullptr) << fault << " in outline " << i;
    }
}

}  // namespace
}  // namespace Zelk
