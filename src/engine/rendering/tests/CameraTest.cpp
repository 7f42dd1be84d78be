/*
 * Checks what cameras show, mostly by drawing a frame and reading pixels back, and how they
 * convert points. A single feature adds the passes in `added` to the picture of each camera, so a
 * test can run a lambda in the middle of drawing by way of TestPass. The list holds bare pointers
 * to passes that live in the body of a test, so the fixture empties it afterwards. Unless a test
 * changes it, the screen is 8 by 4 pixels.
 */
#include "engine/rendering/tests/RenderingTest.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/rendering/RenderList.h"
#include "engine/rendering/ScreenPicture.h"

namespace Engine {
namespace {

using testing::ElementsAre;

/// What the test wants added to each camera's passes.
std::vector<RenderPass*> added;
const RenderFeature feature(0, [](Camera&, std::vector<RenderPass*>& passes) {
    // They come behind the built-in passes, so one with the event Opaques runs after the opaque
    // surfaces are drawn.
    passes.insert(passes.end(), added.begin(), added.end());
});

class TestPass final : public RenderPass {
public:
    TestPass(PassEvent event, Function<void(PassContext&)> action)
        : RenderPass(event), action(std::move(action)) {}
    void Execute(PassContext& context) override { action(context); }
    void Finish(Camera&) override { finished++; }

    Function<void(PassContext&)> action;
    int finished = 0;
};

class CameraTest : public RenderingTest {
protected:
    // Both the list and the scale are static and would reach into the next test. The passes are
    // already gone here, as the body of the test has ended.
    ~CameraTest() override {
        added.clear();
        ScreenPicture::SetScale(1);
    }
};

// Compares all three coordinates at once, by the distance between the points.
testing::Matcher<Vector3> Near(Vector3 expected) {
    return testing::ResultOf([expected](Vector3 point) { return Length(point - expected); },
                             testing::Lt(1e-3f));
}

TEST_F(CameraTest, ConvertsPointsAlsoWhenInactive) {
    struct Case {
        const char* name;
        CameraSettings settings;
        Vector3 world, viewport, screen;
    };
    // The camera stands at (10, 0, 0) and looks along x; up to 45 degrees to either side on a screen twice as
    // wide as high.
    for (const Case& each : {
             // With 90 degrees, half the height seen equals the distance, and half the width is
             // twice that. At "upper right" the point is 5 ahead, 5 up and 10 to the right, as
             // right is -z here, which is the corner (1, 1). For "behind" the distance is -5, and
             // dividing by it turns 5 up into the lower edge, 0. In "part of the screen" the area
             // is 4 by 4 pixels, so 5 to the right is already its edge, at 4 + 4 = 8.
             Case{"middle", {.fieldOfView = 90}, {15, 0, 0}, {.5f, .5f, 5}, {4, 2, 5}},
             Case{"upper right", {.fieldOfView = 90}, {15, 5, -10}, {1, 1, 5}, {8, 4, 5}},
             Case{"behind", {.fieldOfView = 90}, {5, 5, 0}, {.5f, 0, -5}, {4, 0, -5}},
             Case{"orthographic",
                  {.isOrthographic = true, .orthographicSize = 2},
                  {50, 2, -4},
                  {1, 1, 40},
                  {8, 4, 40}},
             Case{"part of the screen",
                  {.fieldOfView = 90, .viewport = {.5f, 0, .5f, 1}},
                  {15, 5, -5},
                  {1, 1, 5},
                  {8, 4, 5}},
             Case{"own aspect", {.fieldOfView = 90, .aspect = 1}, {15, 0, -5}, {1, .5f, 5}, {8, 2, 5}},
         }) {
        SCOPED_TRACE(each.name);
        Ref<Camera> camera = MakeCamera(each.settings);
        const Ref<Transform>& transform = camera->GetTransform();
        transform->SetPose({10, 0, 0}, Quaternion::Euler({0, 90, 0}));
        // The scale of the object must not count in any conversion.
        transform->SetLocalScale({3, 3, 3});
        camera->GetSceneObject()->SetActive(false);
        EXPECT_THAT(camera->WorldToViewport(each.world), Near(each.viewport));
        EXPECT_THAT(camera->WorldToScreen(each.world), Near(each.screen));
        EXPECT_THAT(camera->ViewportToWorld(each.viewport), Near(each.world));
        EXPECT_THAT(camera->ScreenToWorld(each.screen), Near(each.world));
        // Points behind the camera have no place on a ray that leads forward.
        if (each.viewport.z < 0) continue;
        Ray ray = camera->ScreenToRay({each.screen.x, each.screen.y});
        // The same for oblique rays: they start on a plane 0.3 in front of the camera, not at 0.3
        // along the ray.
        EXPECT_NEAR(ray.origin.x, 10.3f, 1e-3f);
        // Goes along the ray until x fits, which works for a direction of any length, so the match
        // of y and z is the real test.
        EXPECT_THAT(ray.At((each.world.x - ray.origin.x) / ray.direction.x), Near(each.world));
    }
}

TEST_F(CameraTest, ASetProjectionHoldsUntilReset) {
    Ref<Camera> camera = MakeCamera({.fieldOfView = 90});
    Matrix4x4 usual = camera->Projection();
    // This volume maps a point to itself: x and y run from 0 to 1, and z stays the distance. The
    // field of view set next must have no effect on it.
    camera->SetProjection(Matrix4x4::Orthographic(0, 1, 0, 1, 0, 10));
    camera->fieldOfView = 20;
    EXPECT_THAT(camera->WorldToViewport({.25f, .75f, 3}), Near({.25f, .75f, 3}));
    // Back to the value with which `usual` was computed, or the comparison after the reset would
    // fail.
    camera->fieldOfView = 90;
    camera->ResetProjection();
    EXPECT_EQ(camera->Projection(), usual);
}

TEST_F(CameraTest, MainIsTheEnabledOneWithTheTag) {
    Ref<Camera> other = MakeCamera(), main = MakeCamera();
    EXPECT_FALSE(Camera::Main());
    main->GetSceneObject()->SetTag("MainCamera");
    EXPECT_EQ(Camera::Main(), main);
    main->SetEnabled(false);
    EXPECT_FALSE(Camera::Main());
}

TEST_F(CameraTest, PassesRunByEvent) {
    std::vector<std::string> order;
    auto note = [&](const char* name) { return [&order, name](PassContext&) { order.push_back(name); }; };
    TestPass last(PassEvent::AfterRendering, note("last")), first(PassEvent::BeforeRendering, note("first")),
        second(PassEvent::BeforeRendering, note("second")),
        broken(PassEvent::Skybox,
               [&](PassContext& context) {
                   context.commands.ClearRenderTarget({.background = Color::White()});
                   throw InvalidOperationError("no sky");
               }),
        between(PassEvent(502), note("502")), after(PassEvent::AfterTransparents, note("500"));
    // Out of order on purpose, except that `first` stands before `second`: they share an event and
    // must keep that order.
    added = {&last, &between, &after, &first, &second, &broken};
    MakeCamera();
    std::vector<std::string> logged;
    {
        Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
        Step();
    }
    EXPECT_THAT(order, ElementsAre("first", "second", "500", "502", "last"));
    EXPECT_THAT(logged, ElementsAre("A render pass of camera 'Camera': no sky"));
    EXPECT_EQ(broken.finished, 1);
    EXPECT_EQ(Shown(), black);
}

TEST_F(CameraTest, PassesFindTheSceneDrawnAndItsDepth) {
    MakeCamera({.fieldOfView = 90, .nearClip = 1, .farClip = 3});
    MakeSquare({0, 0, 1.5f}, Paint(Color::Hex(0xff0000)), 10);
    Ref<Material> showDepth =
        Fill("result = vec4(texture(_CameraDepth, uv).r, 0.0, 0.0, 1.0);", "texture _CameraDepth");
    Ref<RenderTexture> depths = New<RenderTexture>(8, 4);
    TestPass pass(PassEvent::AfterTransparents, [&](PassContext& context) {
        EXPECT_EQ(context.target.width, 8);
        EXPECT_EQ(context.visible.Opaque().size(), 1u);
        context.commands.Blit(context.color, depths, showDepth);
        // Paints over the picture after its depth has been read, so green on the screen proves
        // that the commands of a pass reach the colour that is shown.
        context.commands.Blit({}, context.color, Fill("result = vec4(0.0, 1.0, 0.0, 1.0);"));
    });
    added = {&pass};
    Step();
    // That is 0.333 / 0.667 = 0.5, and 0.5 * 255 = 127.5 is stored as 128.
    EXPECT_EQ(PixelOf(depths).r, 128);  // (1/1 - 1/1.5) / (1/1 - 1/3)
    EXPECT_EQ(Shown(), green);
}

TEST_F(CameraTest, TheDepthOfThePictureIsThereForWhoeverAsksBetweenFrames) {
    Ref<Camera> camera = MakeCamera({.fieldOfView = 90, .nearClip = 1, .farClip = 3});
    MakeSquare({0, 0, 1.5f}, Paint(Color::Hex(0xff0000)), 10);
    auto depth = [] { return ScreenPicture::Depth()->ReadColors().front().r; };
    EXPECT_NEAR(depth(), 0.5f, 0.01f);  // Before the first frame.
    Step();
    // The frame has given its depth up by now, so this draws the cameras a second time. What the
    // screen shows must stay red.
    EXPECT_NEAR(depth(), 0.5f, 0.01f);
    EXPECT_EQ(Shown(), red);
    camera->SetEnabled(false);
    Step();
    // No camera is left to draw, so the value comes from the clear in Depth.
    EXPECT_EQ(depth(), 1);
}

TEST_F(CameraTest, LaterCamerasKeepWhatTheyDoNotClear) {
    struct Case {
        ClearMode mode;
        Color32 covered, behind, beside;
    };
    // Red stands before the green that only the second camera shows.
    for (const Case& each :
         {Case{ClearMode::Color, green, green, blue}, Case{ClearMode::Depth, green, green, black},
          Case{ClearMode::Nothing, red, green, black}}) {
        // Created first and yet drawn second, because `depth` decides. Its mask 2 is the bit of
        // layer 1, where only the green square is; mask 1 is layer 0 with the red one.
        Ref<Camera> late = MakeCamera({.depth = 1,
                                       .cullingMask = 2,
                                       .clearMode = each.mode,
                                       .background = Color::Hex(0x0000ff),
                                       .fieldOfView = 90});
        Ref<Camera> early = MakeCamera({.cullingMask = 1, .fieldOfView = 90});
        Ref<MeshRenderer> near = MakeSquare({1, 0, 2}, Paint(Color::Hex(0xff0000))),
                          far = MakeSquare({0, 0, 4}, Paint(Color::Hex(0x00ff00)), 2);
        far->GetSceneObject()->SetLayer(1);
        Step();
        // Pixel 4 lies on both squares, 3 only on the green one, 0 on neither. With Nothing the
        // old depth remains, so the nearer red wins at 4. With Depth it is gone and green covers
        // red, but the black of the first camera stays at 0.
        EXPECT_EQ(Shown(4), each.covered);
        EXPECT_EQ(Shown(3), each.behind);
        EXPECT_EQ(Shown(0), each.beside);
        // The next case needs an empty scene, or the cameras and squares of this one would be
        // drawn again.
        for (const Ref<Component>& component :
             {Ref<Component>(late), Ref<Component>(early), Ref<Component>(near), Ref<Component>(far)})
            DestroyNow(component->GetSceneObject());
    }
}

TEST_F(CameraTest, FillsItsPartOfTheTarget) {
    MakeCamera({.cullingMask = 0, .background = Color::Hex(0xff0000)});
    MakeCamera(
        {.depth = 1, .background = Color::Hex(0x00ff00), .fieldOfView = 90, .viewport = {.5f, 0, .5f, .5f}});
    MakeSquare({0, 0, 1}, Paint(Color::Hex(0x0000ff)), .5f);
    Step();
    // The part of the second camera is x from 4 to 7 and y from 0 to 1. Pixels (3, 0) and (5, 2)
    // lie just outside and keep the red of the first camera.
    EXPECT_EQ(Shown(4, 0), green);
    EXPECT_EQ(Shown(5, 0), blue);
    EXPECT_EQ(Shown(3, 0), red);
    EXPECT_EQ(Shown(5, 2), red);
}

TEST_F(CameraTest, RendersOnDemandAndLeavesNoTrace) {
    Ref<RenderTexture> photo = New<RenderTexture>(6, 6), active = New<RenderTexture>(2, 2);
    Ref<Camera> main = MakeCamera({.background = Color::Hex(0xff0000)}),
                camera = MakeCamera({.background = Color::Hex(0x00ff00)});
    camera->SetEnabled(false);
    camera->targetTexture = photo;

    // In the middle of another camera's picture, with a pass that changes what it can.
    Ref<RenderTexture> seen;
    TestPass pass(PassEvent::Opaques, [&](PassContext& context) {
        // The pass is added to both cameras. In the picture of `main` it calls Render, which leads
        // back here for `camera`, where it changes the target and fails.
        if (&context.camera == camera.Get()) {
            Graphics::SetRenderTarget(active, nullptr);
            throw InvalidOperationError("gone wrong");
        }
        // Recorded before the nested picture and executed after it. Blue arrives on the screen
        // only because the nested one has a command buffer of its own.
        context.commands.ClearRenderTarget({.background = Color::Hex(0x0000ff)});
        camera->Render();
        seen = RenderTexture::Active();
    });
    added = {&pass};
    RenderTexture::SetActive(active);
    {
        Log::Listener ignore([](const Log::Entry&) {});
        Step();
    }
    // After Render the target of the outer picture is back, and after the frame the one that was
    // active before it, despite the failed pass.
    EXPECT_EQ(seen, ScreenPicture::Color());
    EXPECT_EQ(RenderTexture::Active(), active);
    EXPECT_EQ(PixelOf(photo), green);
    EXPECT_EQ(Shown(), blue);
}

TEST_F(CameraTest, TargetsWithoutDepthAreDrawnWithDepthAllTheSame) {
    Ref<Camera> camera = MakeCamera({.clearMode = ClearMode::Skybox});
    camera->clearMode = ClearMode::Skybox;
    camera->targetTexture = New<RenderTexture>(4, 4);
    // Drawn first, for its queue, and yet not covered.
    Ref<Material> early = Paint(Color::Hex(0xff0000), "queue background");
    MakeSquare({1, 0, 3}, early);
    MakeSquare({0, 0, 6}, Paint(Color::Hex(0x0000ff)));
    camera->Render();
    // Red is nearer but drawn first. Without a depth buffer the blue square, drawn later, would
    // cover it here.
    EXPECT_EQ(PixelOf(camera->targetTexture, 2, 2), red);
    EXPECT_EQ(PixelOf(camera->targetTexture, 1, 2), blue);
    // The sky fills the rest.
    EXPECT_GT(PixelOf(camera->targetTexture, 0, 3).b, 180);
}

TEST_F(CameraTest, TheScreenIsKeptWhileNobodyDraws) {
    Ref<Camera> camera = MakeCamera({.background = Color::Hex(0xff0000)});
    Step();
    EXPECT_TRUE(ScreenPicture::IsShown());
    camera->SetEnabled(false);
    // An overlay.
    Graphics::Blit({}, TargetId::FrameBuffer(), Fill("result = vec4(0.0, 1.0, 0.0, 1.0);"));
    // No camera draws, so the render step ends before Show and leaves the overlay alone.
    Step();
    EXPECT_FALSE(ScreenPicture::IsShown());
    EXPECT_EQ(Shown(), green);
    ScreenPicture::Show();
    EXPECT_EQ(Shown(), red);
}

TEST_F(CameraTest, FollowsTheSizeOfTheScreen) {
    Ref<Camera> camera = MakeCamera({.fieldOfView = 90});
    camera->smoothsEdges = true;
    MakeSquare({0, 0, 2}, Paint(Color::Hex(0xff0000)), 2);
    Step();
    // The square reaches 2 metres to each side at a distance of 2, which fills the height but only
    // pixels 2 to 5 of the 8.
    EXPECT_EQ(Shown(1), black);
    Device::Current().SetResolution({60, 120}, false);
    Step();
    // At 60 by 120 only 1 metre to each side is visible, so the square now fills the screen up to
    // its edges.
    EXPECT_EQ(Shown(5, 60), red);
    EXPECT_EQ(Shown(5, 117), red);
    // Drawn less finely, the picture still fills the screen, and points stay those of the screen.
    ScreenPicture::SetScale(.5f);
    Step();
    // The target has shrunk to half, while the rectangle in which points are given has not.
    EXPECT_EQ(camera->TargetSize(), Vector2(30, 60));
    EXPECT_EQ(camera->PixelRect(), Rect(0, 0, 60, 120));
    EXPECT_EQ(Shown(55, 115), red);
}

}  // namespace
}  // namespace Engine
