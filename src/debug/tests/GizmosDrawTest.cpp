/*
 * Draws with GizmosDraw in front of an orthographic camera, lets a frame pass with Step and
 * compares single pixels of the picture. One test nests two drawing scopes, the other runs several
 * shapes through the same checks.
 */
#include "debug/GizmosDraw.h"

#include "engine/rendering/DebugDraw.h"
#include "engine/rendering/tests/RenderingTest.h"

namespace Zelk {
namespace {

struct GizmosDrawTest : RenderingTest {
    // The size is half the visible height, so the picture shows y from -2 to 2.
    GizmosDrawTest() {
        MakeCamera({.isOrthographic = true, .orthographicSize = 2})->GetSceneObject()->SetTag("MainCamera");
    }
    ~GizmosDrawTest() override { DebugDraw::Clear(); }
};

TEST_F(GizmosDrawTest, ScopesPutBackWhatWasBefore) {
    GizmosDraw outer{Color(red)}, inner{Color(green)};
    Vector3 left{-4, 0, 20}, way{8, 0, 0};
    outer.Begin(Matrix4x4::Translate({0, 0.5f, 0}));
    inner.Begin(Color(blue));
    inner.DrawRay(left + Vector3{0, -0.5f, 0}, way);
    inner.End();
    // Drawn after the inner scope has ended, so red in row 2 shows that outer's colour and its
    // shift of 0.5 are in force again.
    outer.DrawLine(left, left + way);
    outer.End();
    inner.Begin();
    inner.DrawRay(left + Vector3{0, 1.5f, 0}, way);
    inner.End();
    Step();
    // The lines end up at y = -0.5, 0.5 and 1.5, one unit apart like rows 1, 2 and 3.
    EXPECT_EQ(Shown(4, 1), blue);
    EXPECT_EQ(Shown(4, 2), red);
    EXPECT_EQ(Shown(4, 3), green);
}

TEST_F(GizmosDrawTest, Shapes) {
    GizmosDraw gizmos{Color(red)};
    // Its near side is the outermost ring of pixels.
    struct {
        const char* name;
        std::function<void()> draw;
    } const shapes[] = {
        {"cube", [&] { gizmos.DrawCube({0, 0, 10}, {3.5f, 1.5f, 1}); }},
        {"mesh", [&] { gizmos.DrawMesh(Square()); }},
        {"ball", [&] { gizmos.DrawSphere({0, 0, 10}, 1.75f); }},
    };
    for (const auto& shape : shapes) {
        SCOPED_TRACE(shape.name);
        bool isMesh = shape.name == std::string("mesh");
        // Doubling makes the cube's width of 3.5 and the ball's radius of 1.75 both reach from x =
        // -3.5 to 3.5, and moves z from 10 to 20, where the mesh is put directly.
        gizmos.Begin(Matrix4x4::Compose({0, 0, isMesh ? 20.f : 0.f}, {},
                                        isMesh ? Vector3{3.5f, 1.5f, 1} : Vector3{2, 2, 2}));
        shape.draw();
        gizmos.End();
        Step();
        EXPECT_EQ(Shown(0, 2), red);
        EXPECT_EQ(Shown(7, 2), red);
        // Nothing is drawn before this step, so the shape must be gone: it lasts for one frame.
        Step();
        EXPECT_EQ(Shown(0, 2), black);
    }
}

}  // namespace
}  // namespace Zelk
