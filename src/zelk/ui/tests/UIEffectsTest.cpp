#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/MeshBuffer.h"
#include "zelk/app/time/ShaderTimeUpdater.h"
#include "zelk/ui/effects/UIEffect.h"
#include "zelk/ui/effects/UIImageEffects.h"
#include "zelk/ui/effects/UISimpleDissolveEffect.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class UIEffectsTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        ShaderTimeUpdater::Instance();
    }
};

TEST_F(UIEffectsTest, AnyGraphicGoesToPiecesAndComesBack) {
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
        Color32 whole = shown(), nothing = Shown(190, 100);
        int vertices = graphic.DrawnMesh().VertexCount();
        effect.StopDissolve();
        effect.StartDissolve(8);
        Step();
        EXPECT_GT(graphic.DrawnMesh().VertexCount(), 3 * vertices);
        StepSeconds(1.5);
        EXPECT_EQ(shown(), nothing);
        effect.StopDissolve();
        Step();
        EXPECT_EQ(shown(), whole);
        EXPECT_EQ(graphic.DrawnMesh().VertexCount(), vertices);
    }
}

TEST_F(UIEffectsTest, AnEffectBurstsFromAPointWhileSomebodyAsksForIt) {
    Read(R"(
UI:
  +Canvas:
  Confetti: {rect: fill, +UIEffect: {material: {material: UIEffectConfetti}, particleNum: 64}}
  Sparkles: {rect: fill, +UIEffect: {material: {material: UIEffectSparkles}, playOnAwake: true}}
)");
    FrameLoop::Step();  // Without any time, as the first frame of the program.
    Step(2);
    auto& particles = Get<UISimpleEffectParticles>("Confetti");
    EXPECT_TRUE(Get<UISimpleEffectParticles>("Sparkles").IsEnabled());
    EXPECT_EQ(Get<UISimpleEffectParticles>("Sparkles").Polygon(),
              UISimpleEffectParticles::PolygonType::Triangle);
    EXPECT_FALSE(particles.IsEnabled());
    auto params = [&] { return particles.GetMaterial()->GetVector("_UIEffectParams"); };

    auto request = Get<UIEffect>("Confetti").Register(true);
    request->SetParams({AttentionPoint::FormScreen01({0.25f, 0.5f}), 0.8f});
    StepSeconds(0.25);
    EXPECT_NEAR(params().y, 0.4f, 0.05f);
    EXPECT_NEAR(params().x, 0.25f, 0.05f);
    StepSeconds(0.3);
    EXPECT_NEAR(params().y, 0.8f, 0.001f);
    for (bool isActive : {false, true}) {
        Find("Confetti")->SetActive(isActive);
        Step(2);
    }
    EXPECT_NEAR(params().y, 0.8f, 0.001f);
    EXPECT_EQ(particles.DrawnMesh().VertexCount(), 4 * 64);
    EXPECT_EQ(particles.DrawnMesh().Indices().size(), 6u * 64);
    // The screen, seen from there.
    EXPECT_TRUE(AreClose(particles.GetMaterial()->GetVector("_UIEffectRect"), Vector4{-48, -54, 144, 54}));
    request->Dispose();
    StepSeconds(0.25);
    EXPECT_NEAR(params().y, 0.4f, 0.05f);
    StepSeconds(0.3);
    EXPECT_FALSE(particles.IsEnabled());
}

TEST_F(UIEffectsTest, ImageEffectsSeeOnlyTheUIAboveTheirLayer) {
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
    all->SetName("All");
    all->SetActive(true);
    auto& effect = Get<ShadowUIEffect>("All/Shadow");
    StepSeconds(0.3);
    EXPECT_FALSE(effect.IsPlaying());
    EXPECT_EQ(Shown(98, 30), Color32());
    auto request = effect.Register(true);
    StepSeconds(0.3);
    EXPECT_LT(Shown(98, 32).r, 220);   // Just below the toy.
    EXPECT_EQ(Shown(10, 100).r, 255);  // Far from it.
    EXPECT_EQ(Shown(96, 54), (Color32{0, 255, 0}));
    SetScreen(96, 54);
    StepSeconds(0.3);
    EXPECT_TRUE(effect.IsPlaying());
    request->Dispose();
    Step();
    EXPECT_FALSE(effect.IsPlaying());
    EXPECT_EQ(Shown(48, 4), Color32());
}

TEST_F(UIEffectsTest, ParticlesCanBeKeptToWhereThereWasUI) {
    Read(R"(
UI:
  +Canvas:
  Original:
    active: false
    rect: fill
    Table: {rect: fill, +Picture: {color: "#FFFFFF"}}
    OnlyUI: {rect: fill, +EffectUIClearAlpha: }
    Toy: {rect: bottom-left 0 0 60 50, +Picture: {color: "#00FF00"}}
    Sparkles: {rect: fill, +UIEffect: {material: {material: UIEffectSparkles}, clearAlphaLayer: OnlyUI}}
)");
    Ref<SceneObject> all = Instantiate(Find("Original"), Find("Original")->GetTransform()->Parent());
    all->SetName("All");
    all->SetActive(true);
    Step();
    Get<UIEffect>("All/Sparkles").Register(true);
    StepSeconds(0.4);
    auto share = [](int x, int y) {
        // A tenth of the screen's size.
        Ref<Texture> texture = Graphics::Globals().GetTexture("_Zelk_UIEffectFactorTex");
        auto* target = dynamic_cast<RenderTexture*>(texture.Get());
        return target ? target->ReadColors()[std::size_t(y * target->Width() + x)].r : -1;
    };
    EXPECT_GT(share(2, 2), 0.9f);
    EXPECT_LT(share(2, 8), 0.1f);
    EXPECT_LT(share(16, 2), 0.1f);
    auto& particles = Get<UISimpleEffectParticles>("All/Sparkles");
    EXPECT_TRUE(particles.GetMaterial()->Values().IsKeywordOn("ZELK_SCREEN_UI_EFFECT"));
    Find("All/Toy")->SetActive(false);
    StepSeconds(0.2);
    EXPECT_LT(share(2, 2), 0.9f);
    EXPECT_GT(share(2, 2), 0.2f);
}

}  // namespace
}  // namespace Zelk
