/*
 * Checks by the pixels of a small picture what debug drawing leaves on the screen. The fixture
 * sets up a camera under which one unit is one pixel, so that heights of -0.5, 0.5 and 1.5 fall
 * into rows 1, 2 and 3. Tests draw, let a frame pass with Step and then look at single pixels;
 * what was drawn lasts for that frame only.
 */
#include "zelk/debug/GizmosDraw.h"

#include "engine/graphics/Texture2D.h"
#include "engine/rendering/DebugDraw.h"
#include "engine/rendering/tests/RenderingTest.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "zelk/debug/DebugShapes.h"
#include "zelk/debug/GizmosUtil.h"
#include "zelk/debug/MemberMarks.h"

namespace Zelk {
namespace {

struct GizmosDrawTest : RenderingTest {
    GizmosDrawTest() {
        MakeCamera({.isOrthographic = true, .orthographicSize = 2})->GetSceneObject()->SetTag("MainCamera");
    }
    // Takes away what is still waiting to be drawn, so that the next test starts without it.
    ~GizmosDrawTest() override { DebugDraw::Clear(); }
};

TEST_F(GizmosDrawTest, ScopesPutBackWhatWasBefore) {
    GizmosDraw outer{Color(red)}, inner{Color(green)};
    Vector3 left{-4, 0, 20}, way{8, 0, 0};
    outer.Begin(Matrix4x4::Translate({0, 0.5f, 0}));
    inner.Begin(Color(blue));
    inner.DrawRay(left + Vector3{0, -0.5f, 0}, way);
    inner.End();
    // At height 0 this line reaches row 2 only if the outer scope has its matrix back, and is red
    // only if it has its colour back.
    outer.DrawLine(left, left + way);
    outer.End();
    // Blue was meant for one scope only; without a colour, Begin goes back to the green of the
    // object.
    inner.Begin();
    inner.DrawRay(left + Vector3{0, 1.5f, 0}, way);
    inner.End();
    Step();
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
        // The mesh is drawn without a place or size, so its matrix brings both. The others are
        // doubled by theirs: the cube's 3.5 becomes 7 wide, from -3.5 to 3.5, and its distance of
        // 10 becomes 20.
        bool isMesh = shape.name == std::string("mesh");
        gizmos.Begin(Matrix4x4::Compose({0, 0, isMesh ? 20.f : 0.f}, {},
                                        isMesh ? Vector3{3.5f, 1.5f, 1} : Vector3{2, 2, 2}));
        shape.draw();
        gizmos.End();
        Step();
        EXPECT_EQ(Shown(0, 2), red);
        EXPECT_EQ(Shown(7, 2), red);
        Step();
        EXPECT_EQ(Shown(0, 2), black);
    }
}

/// Has a line to show.
class Fence final : public Component {
public:
    static const Type<Fence> type;

private:
    void DrawGizmos() {
        GizmosDraw gizmos{Color::Hex(0x00FF00)};
        gizmos.Begin();
        gizmos.DrawLine({-4, 0.5f, 20}, {4, 0.5f, 20});
        gizmos.End();
    }
};
// The mark is what leads to DrawGizmos, which is private and called by nobody here.
const Type<Fence> Fence::type{"Fence", Component::type, {{"DrawGizmos", &Fence::DrawGizmos, OnDrawGizmos{}}}};

TEST_F(GizmosDrawTest, ComponentsShowThemselvesToWhoeverDebugs) {
    SceneObject::Create("Garden")->AddComponent<Fence>();
    Step();
    // The mark alone shows nothing; it takes a DebugGizmos in the scene.
    EXPECT_EQ(Shown(4, 2), black);
    SceneObject::Create("Gizmos")->AddComponent<DebugGizmos>();
    Step();
    Step();
    EXPECT_EQ(Shown(4, 2), green);
}

TEST_F(GizmosDrawTest, RectanglesOfTheScreenAreShownWhereTheyAre) {
    Ref<SceneObject> screen = SceneObject::CreateRect("Screen");
    screen->AddComponent<Canvas>();
    Ref<SceneObject> panel = SceneObject::CreateRect("Panel", screen->GetTransform());
    auto rect = panel->TryGetComponent<RectTransform>();
    // 5 x 1 around (4, 2) reaches from 1.5 to 6.5 and from 1.5 to 2.5. Its edges therefore lie in
    // rows 1 and 2, and column 7 stays black.
    rect->SetSizeDelta({5, 1});
    rect->SetPosition({4, 2, 0});
    SceneObject::CreateRect("Mark", panel->GetTransform())->AddComponent<DebugParentRect>();
    Step();
    Step();
    EXPECT_EQ(Shown(4, 2), red);
    EXPECT_EQ(Shown(4, 1), red);
    EXPECT_EQ(Shown(4, 3), black);
    EXPECT_EQ(Shown(7, 2), black);
}

TEST_F(GizmosDrawTest, TexturesKeepTheirProportions) {
    Image picture(2, 1, PixelFormat::Rgba8);
    picture.SetPixel(0, 0, green);
    picture.SetPixel(1, 0, blue);
    Ref<Texture2D> texture = New<Texture2D>(std::move(picture), Texture2D::Mips::None);
    texture->SetFilter(FilterMode::Point);
    GizmosDraw gizmos;
    gizmos.Begin(Matrix4x4::Translate({1, 0, 20}));
    // The matrix moves the middle to 0. A width of 4 for a picture of 2 x 1 makes it 2 high, so it
    // fills columns 2 to 5 of rows 1 and 2, green on the left and blue on the right.
    GizmosUtil::DrawTexture(texture, {-1, 0}, 4);
    gizmos.End();
    Step();
    EXPECT_EQ(Shown(2, 1), green);
    EXPECT_EQ(Shown(5, 2), blue);
    EXPECT_EQ(Shown(2, 0), black);
    EXPECT_EQ(Shown(1, 1), black);
    Step();
    EXPECT_EQ(Shown(2, 1), black);
}

}  // namespace
}  // namespace Zelk
