/*
 * Runs UI effects and grid simulations and checks what they draw. The UI tests read a scene from
 * text, let time pass in steps and compare single pixels, mesh counts or material parameters
 * before, during and after an effect. The simulation tests need no scene: they record commands
 * into a buffer, execute it and read texels back. ValueAt and Filled serve these as reader and
 * source of textures.
 */
#include "app/time/ShaderTimeUpdater.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/MeshBuffer.h"
#include "geometry/simulation/FlowField.h"
#include "geometry/simulation/WaveField.h"
#include "rendering/targets/RenderTextureUtil.h"
#include "ui/effects/UIEffect.h"
#include "ui/effects/UIImageEffects.h"
#include "ui/effects/UISimpleDissolveEffect.h"
#include "ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class EffectsTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        // Asking for the instance creates it before a test reads its scene.
        ShaderTimeUpdater::Instance();
    }
};

TEST_F(EffectsTest, AnyGraphicGoesToPiecesAndComesBack) {
    Read(R"(
UI:
  +Canvas:
  Picture: {rect: bottom-left 0 0 60 60, +Picture: {color: "#FF0000"}, +UISimpleDissolveEffect: }
  Plate: {rect: bottom-left 60 0 60 60, +Plate: {color: "#FF0000", style: {shine: 0, shadowSize: 0}}, +UISimpleDissolveEffect: }
  Image: {rect: bottom-left 120 0 60 60, +UISimpleFlatImage: {palette: Red}, +UISimpleDissolveEffect: }
  Text: {rect: bottom-left 0 60 60 40, +Text: {text: 町, style: {size: 40}}, +UISimpleDissolveEffect: }
)");
    Step();
    for (const char* name : {"Picture", "Plate", "Image", "Text"}) {
        SCOPED_TRACE(name);
        auto& effect = Get<UISimpleDissolveEffect>(name);
        const Graphic& graphic = Get<Graphic>(name);
        Vector2 middle = graphic.ScreenArea().Center();
        auto shown = [&] { return Shown(int(middle.x), int(middle.y)); };
        // The point (190, 100) lies right of all four graphics, which end at x = 180, so it gives
        // the colour of the bare background.
        Color32 whole = shown(), nothing = Shown(190, 100);
        // Counted before the dissolve begins, as the measure for both the broken and the restored
        // mesh.
        int vertices = graphic.DrawnMesh().VertexCount();
        effect.StopDissolve();
        effect.StartDissolve(8);
        Step();
        // The graphic is cut into pieces that need vertices of their own: one that began with 4
        // must now have more than 12.
        EXPECT_GT(graphic.DrawnMesh().VertexCount(), 3 * vertices);
        StepSeconds(1.5);
        EXPECT_EQ(shown(), nothing);
        effect.StopDissolve();
        Step();
        // Stopping has to bring back the colour as well as the uncut mesh.
        EXPECT_EQ(shown(), whole);
        EXPECT_EQ(graphic.DrawnMesh().VertexCount(), vertices);
    }
}

TEST_F(EffectsTest, AnEffectBurstsFromAPointWhileSomebodyAsksForIt) {
    Read(R"(
UI:
  +Canvas:
  Confetti: {rect: fill, +UIEffect: {material: {material: UIEffectConfetti}, particleNum: 64}}
  Sparkles: {rect: fill, +UIEffect: {material: {material: UIEffectSparkles}, playOnAwake: true}}
)");
    Step(2);
    auto& particles = Get<UISimpleEffectParticles>("Confetti");
    // Sparkles has playOnAwake and runs unasked, while Confetti stays disabled until a request is
    // registered.
    EXPECT_TRUE(Get<UISimpleEffectParticles>("Sparkles").IsEnabled());
    EXPECT_EQ(Get<UISimpleEffectParticles>("Sparkles").Polygon(),
              UISimpleEffectParticles::PolygonType::Triangle);
    EXPECT_FALSE(particles.IsEnabled());
    auto params = [&] { return particles.GetMaterial()->GetVector("_UIEffectParams"); };

    auto request = Get<UIEffect>("Confetti").Register(true);
    // On the screen of 192 by 108 this point is (48, 54). Seen from there, the screen reaches from
    // (-48, -54) to (144, 54), which is the rectangle expected further down.
    request->SetParams({AttentionPoint::FormScreen01({0.25f, 0.5f}), 0.8f});
    StepSeconds(0.25);
    // The strength fades in over about half a second: after 0.25 seconds it is half of 0.8, and
    // after 0.55 it has arrived and stays.
    EXPECT_NEAR(params().y, 0.4f, 0.05f);
    EXPECT_NEAR(params().x, 0.25f, 0.05f);
    StepSeconds(0.3);
    EXPECT_NEAR(params().y, 0.8f, 0.001f);
    // Each particle is a quad of 4 vertices and 2 triangles, so 64 of them need 256 vertices and
    // 384 indices.
    EXPECT_EQ(particles.DrawnMesh().VertexCount(), 4 * 64);
    EXPECT_EQ(particles.DrawnMesh().Indices().size(), 6u * 64);
    // The screen, seen from there.
    EXPECT_TRUE(AreClose(particles.GetMaterial()->GetVector("_UIEffectRect"), Vector4{-48, -54, 144, 54}));
    // Giving up the request fades the effect out at the same pace, and only after that is the
    // component disabled.
    request->Dispose();
    StepSeconds(0.25);
    EXPECT_NEAR(params().y, 0.4f, 0.05f);
    StepSeconds(0.3);
    EXPECT_FALSE(particles.IsEnabled());
}

TEST_F(EffectsTest, ImageEffectsSeeOnlyTheUIAboveTheirLayer) {
    Read(R"(
UI:
  +Canvas:
  Original:
    active: false
    rect: fill
    Table: {rect: fill, +Picture: {color: "#FFFFFF"}}
    OnlyUI: {rect: fill, +EffectUIClearAlpha: }
    Shadow: {rect: fill, +ShadowUIEffect: {clearAlphaLayer: OnlyUI}}
    Toy: {rect: centre 0 0 60 40, +Picture: {color: "#00FF00"}}
)");
    // A copy has all its members before it begins.
    Ref<SceneObject> all = Instantiate(Find("Original"), Find("Original")->GetTransform()->Parent());
    // A name of its own lets the paths below find the copy and not the inactive original.
    all->SetName("All");
    all->SetActive(true);
    auto& effect = Get<ShadowUIEffect>("All/Shadow");
    StepSeconds(0.3);
    EXPECT_FALSE(effect.IsPlaying());
    // Without a request the effect does not play, and the white Table is not seen here either.
    EXPECT_EQ(Shown(98, 30), Color32());
    auto request = effect.Register(true);
    StepSeconds(0.3);
    // The toy is 40 high around y = 54, so its lower edge is at 34 and this point is 2 pixels
    // below it, where the shadow darkens the white.
    EXPECT_LT(Shown(98, 32).r, 220);   // Just below the toy.
    EXPECT_EQ(Shown(10, 100).r, 255);  // Far from it.
    EXPECT_EQ(Shown(96, 54), (Color32{0, 255, 0}));
    // A new screen size in the middle of the effect must not end it.
    SetScreen(96, 54);
    StepSeconds(0.3);
    EXPECT_TRUE(effect.IsPlaying());
    request->Dispose();
    Step();
    EXPECT_FALSE(effect.IsPlaying());
    // On the smaller screen the toy's lower edge is at y = 7, so this is again a point just below
    // it.
    EXPECT_EQ(Shown(48, 4), Color32());
}

/// Red and green.
Vector2 ValueAt(const Ref<RenderTexture>& texture, int x, int y) {
    // The colours lie row after row: at a width of 16, the texel (8, 8) has the index 136.
    Color color = texture->ReadColors()[std::size_t(y * texture->Width() + x)];
    return {color.r, color.g};
}

// Makes a texture with one value everywhere, used below as a push, a wall or a flow. It has only
// red and green, as half floats, so blue and alpha are not kept.
Ref<RenderTexture> Filled(Size2D size, Color color) {
    Ref<RenderTexture> texture = New<RenderTexture>(RenderTextureDescription{
        .width = size.width, .height = size.height, .format = RenderTextureUtil::RTF_RGHalf()});
    RenderTextureUtil::ClearColor(texture, color);
    return texture;
}

TEST_F(EffectsTest, ALiquidIsPushedAndCarriesInk) {
    constexpr Size2D size{16, 16};
    FlowField flow(size);
    EXPECT_EQ(ValueAt(flow.VelocityTexture(), 8, 8), Vector2());
    Ref<RenderTexture> pushes = Filled(size, {1, 0, 0, 0});
    flow.SetAffectedFlowmap(pushes);
    Ref<RenderTexture> velocity = flow.VelocityTexture();
    CommandBuffer step;
    flow.AppendCommand(step);
    // Fixes the cost of one step at six blits; a change of the solver's passes has to change this
    // number too.
    EXPECT_EQ(std::ranges::count_if(
                  step.List(),
                  [](const Command& command) { return std::holds_alternative<Commands::Blit>(command); }),
              6);
    Graphics::Execute(step);
    Graphics::Execute(step);
    // The texture must stay the same object over the steps, as whoever took it earlier goes on
    // reading it.
    EXPECT_EQ(flow.VelocityTexture(), velocity);
    // Each run adds a push of 1 along x, so two runs come to almost 2, less a small loss. Nothing
    // pushes along y.
    EXPECT_NEAR(ValueAt(velocity, 8, 8).x, 1.98f, 0.05f);
    EXPECT_NEAR(ValueAt(velocity, 8, 8).y, 0, 0.01f);

    // Nothing flows in a wall.
    flow.SetBound(Filled(size, {1, 0, 0, 0}));
    // A buffer keeps its commands after Execute, which is why it could run twice above. It is
    // emptied here, or the step recorded without the wall would run again.
    step.Clear();
    flow.AppendCommand(step);
    Graphics::Execute(step);
    EXPECT_NEAR(ValueAt(flow.VelocityTexture(), 8, 8).x, 0, 0.01f);

    InkField ink(size, RenderFormat::Argb32);
    {
        Ref<RenderTexture> dot = Filled(size, {});
        RenderTextureUtil::ClearColor(ink.InkTexture(), Color::Clear());
        CommandBuffer draw;
        draw.SetRenderTarget(ink.InkTexture());
        // A white stripe over the full height, at x = 4 and 5.
        draw.ClearRenderTarget({.background = Color::White(), .area = {4, 0, 2, 16}});
        Graphics::Execute(draw);
    }
    step.Clear();
    // The flow of 1 to the right carries the stripe away from x = 4 in a single step; x = 8, empty
    // before, then holds about 0.8 of the ink.
    ink.AppendCommand(step, Filled(size, {1, 0, 0, 0}), 2, 0.1f);
    Graphics::Execute(step);
    EXPECT_LT(ValueAt(ink.InkTexture(), 4, 8).x, 0.1f);
    EXPECT_NEAR(ValueAt(ink.InkTexture(), 8, 8).x, 0.8f, 0.05f);
}

TEST_F(EffectsTest, WavesSpreadAndComeToRest) {
    constexpr Size2D size{32, 32};
    WaveField waves(size, true);
    CommandBuffer step, push;
    // Recorded once and run 220 times. The field hears nothing of these runs, so HeightTexture has
    // to show the newest heights after each of them.
    waves.AppendCommand(step);
    push.SetRenderTarget(waves.HeightTexture());
    // Lifts a square from 14 to 17 in the middle of the grid. The point watched at x = 22 lies
    // outside it, so any height there must have travelled.
    push.ClearRenderTarget({.background = {1, 0, 0, 0}, .area = {14, 14, 4, 4}});
    Graphics::Execute(push);
    EXPECT_EQ(ValueAt(waves.HeightTexture(), 22, 16).x, 0);
    float highest = 0;
    for (int i = 0; i < 20; i++) {
        Graphics::Execute(step);
        // A wave passes and may leave a trough, so the highest value of all steps is kept and not
        // the last one.
        highest = std::max(highest, ValueAt(waves.HeightTexture(), 22, 16).x);
    }
    EXPECT_GT(highest, 0.02f);
    // The normals have twice the resolution of the 32 heights.
    EXPECT_EQ(waves.NormalTexture()->Width(), 64);
    // Damping has to bring even the place of the push back to rest.
    for (int i = 0; i < 200; i++) Graphics::Execute(step);
    EXPECT_NEAR(ValueAt(waves.HeightTexture(), 16, 16).x, 0, 0.01f);
}

}  // namespace
}  // namespace Zelk
