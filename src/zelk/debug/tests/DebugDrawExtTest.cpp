/*
 * Checks the shapes of DebugDrawExt without a screen. Each shape draws into a LineRecorder, which
 * keeps only the box around all lines and their total length. The table compares both with values
 * worked out by hand, so a misplaced, missing or doubled line shows up in one of them.
 */
#include "zelk/debug/DebugDrawExt.h"

#include <gtest/gtest.h>

namespace Zelk {
namespace {

/// Writes down the lines.
struct LineRecorder final : IDebugDrawable {
    void Begin() override {}
    void Begin(Color) override {}
    void Begin(Color, const Matrix4x4&) override {}
    void Begin(const Matrix4x4&) override {}
    void End() override {}
    void DrawLine(Vector3 start, Vector3 end) override {
        // The first line starts the box at its own point; an empty box at the origin would
        // otherwise always take the origin in.
        box = count++ == 0 ? Bounds{start, {}} : box;
        box.Encapsulate(start);
        box.Encapsulate(end);
        length += Distance(start, end);
    }
    // Goes through DrawLine, so that rays count in the box and the length as well.
    void DrawRay(Vector3 start, Vector3 dir) override { DrawLine(start, start + dir); }

    int count = 0;
    Bounds box;
    float length = 0;
};

TEST(DebugDrawExt, ShapesAreWhereAndAsLargeAsAsked) {
    using namespace DebugDrawExt;
    // The way around a circle of radius 1.
    constexpr float round = 2 * pi;
    // The lengths are sums over the lines: the cube of 2 x 4 x 6 has four edges of each size, 4 *
    // 12 = 48. The capsule of length 6 loses a radius of 1 at both ends, which leaves four
    // straight lines of 4. The short one, of length 1, has no room for them and becomes a ball
    // around 0.5, from -0.5 to 1.5.
    struct {
        const char* name;
        std::function<void(IDebugDrawable&)> draw;
        Vector3 min, max;
        float length;
    } const shapes[] = {
        {"cube", [](auto& to) { DrawWireCube(to, {1, 2, 3}, {2, 4, 6}); }, {0, 0, 0}, {2, 4, 6}, 48},
        {"bounds", [](auto& to) { DrawWireBounds(to, {{1, 2, 3}, {1, 2, 3}}); }, {0, 0, 0}, {2, 4, 6}, 48},
        {"flat circle",
         [](auto& to) { DrawWireCircle(to, {0, 1, 0}, {}, 2); },
         {-2, 1, -2},
         {2, 1, 2},
         2 * round},
        {"upright circle",
         [](auto& to) { DrawWireCircle(to, {}, {0, 0, -3}); },
         {-1, -1, 0},
         {1, 1, 0},
         round},
        {"grid", [](auto& to) { DrawWirePlane(to, {0, 1, 0}, {4, 2}); }, {-2, 1, -1}, {2, 1, 1}, 17 * 6},
        {"cylinder",
         [](auto& to) { DrawWireCylinder(to, {}, {0, -4, 0}); },
         {-1, -4, -1},
         {1, 0, 1},
         3 * round + 5 * 4 + 4 * 2},
        {"cone",
         [](auto& to) { DrawWireCone(to, {}, {0, 0, 2}); },
         {-2, -2, 0},
         {2, 2, 2},
         3 * round + 4 * 2 * std::sqrt(2.f)},
        {"capsule",
         [](auto& to) { DrawWireCapsule(to, {}, {6, 0, 0}); },
         {0, -1, -1},
         {6, 1, 1},
         4 * round + 4 * 4},
        {"short capsule",
         [](auto& to) { DrawWireCapsule(to, {}, {1, 0, 0}); },
         {-0.5f, -1, -1},
         {1.5f, 1, 1},
         4 * round},
        {"rectangle", [](auto& to) { DrawRect(to, {1, 2, 3, 4}); }, {1, 2, 0}, {4, 6, 0}, 14},
    };
    for (const auto& shape : shapes) {
        SCOPED_TRACE(shape.name);
        LineRecorder lines;
        shape.draw(lines);
        // Circles come as straight pieces and fall a little short of the true ones, so nothing is
        // compared exactly.
        EXPECT_LT(Distance(lines.box.Min(), shape.min), 0.01f);
        EXPECT_LT(Distance(lines.box.Max(), shape.max), 0.01f);
        EXPECT_NEAR(lines.length, shape.length, 0.02f);
    }
    // The shaft runs from x = 1 up to y = 3; what goes beyond it in x and z, 0.2677 each, is the
    // head.
    LineRecorder arrow;
    DrawWireArrow(arrow, {1, 0, 0}, {0, 3, 0});
    EXPECT_LT(Distance(arrow.box.Max(), Vector3{1.2677f, 3, 0.2677f}), 0.01f);
}

}  // namespace
}  // namespace Zelk
