#include "zelk/rendering/effects/FisheyeLensRenderer.h"
#include "zelk/rendering/effects/FreezeRenderCamera.h"
#include "zelk/rendering/effects/OutlineRenderer.h"
#include "zelk/rendering/tests/CaptureFixture.h"

namespace Zelk {
namespace {

/// One unit is ten pixels; the middle of the screen is the origin.
class CameraEffectsTest : public CaptureFixture {
protected:
    void SetUp() override {
        CaptureFixture::SetUp();
        Layers::SetNames({"Default", "UI", "Freeze"});
        SetScreen(160, 80);
        camera = MakeCamera({.isOrthographic = true, .orthographicSize = 4});
        camera->GetSceneObject()->SetTag("MainCamera");
    }
    static Color32 At(float x, float y) { return Shown(int(80 + 10 * x), int(40 + 10 * y)); }
};

TEST_F(CameraEffectsTest, ARimGlowsAroundWhatIsATarget) {
    Ref<MeshRenderer> square = MakeSquare({-4, 0, 5}, Paint(red)), plain = MakeSquare({4, 0, 5}, Paint(red));
    Ref<MeshRenderer> hidden = MakeSquare({0, 0, 5}, Paint(blue, "queue transparent"));
    hidden->SetEnabled(false);
    auto makeTarget = [](const Ref<MeshRenderer>& renderer, bool showForce) {
        Ref<OutlineTarget> target = renderer->GetSceneObject()->AddComponent<OutlineTarget>();
        target->key = "Chosen";
        target->showForce = showForce;
        return target;
    };
    // The targets are there first, and one of them is away when the renderer comes.
    Ref<OutlineTarget> chosen = makeTarget(square, false), seen = makeTarget(hidden, false);
    Step();
    EXPECT_EQ(At(-5.3f, 0), black);
    square->GetSceneObject()->SetActive(false);
    Ref<OutlineRenderer> outlines = camera->GetSceneObject()->AddComponent<OutlineRenderer>();
    outlines->SetEnabled(false);
    outlines->key = "Chosen";
    outlines->blurScale = 3;
    outlines->SetEnabled(true);
    Step();
    EXPECT_EQ(At(-5.2f, 0), black);
    square->GetSceneObject()->SetActive(true);
    Step();
    EXPECT_GT(At(-5.2f, 0).r, 150) << "a rim";
    EXPECT_EQ(At(-4, 0), red);
    EXPECT_EQ(At(5.2f, 0), black);
    EXPECT_EQ(At(0, 1.2f), black);

    seen->showForce = true;
    outlines->Rebuild();
    Step();
    EXPECT_GT(At(0, 1.2f).r, 60) << "around what is not shown itself";
    EXPECT_EQ(At(0, 0), black);

    chosen->SetEnabled(false);
    seen->SetEnabled(false);
    Step();
    EXPECT_EQ(At(-5.2f, 0), black);
    Ref<SceneObject> group = SceneObject::Create("Group");
    group->AddComponent<OutlineTarget>()->key = "Chosen";
    square->GetTransform()->SetParent(group->GetTransform());
    for (bool isActive : {false, true}) {
        group->SetActive(isActive);
        Step();
        EXPECT_EQ(At(-5.2f, 0).r > 150, isActive) << "what lies below comes and goes with it";
    }
    DestroyNow(group);
    EXPECT_EQ(OutlineRenderer::GetInstance("Chosen"), outlines);
    Ref<SceneObject> other = SceneObject::Create("Other");
    other->SetActive(false);
    Ref<OutlineRenderer> next = other->AddComponent<OutlineRenderer>();
    next->key = "Chosen";
    other->SetActive(true);
    outlines->SetEnabled(false);
    EXPECT_EQ(OutlineRenderer::GetInstance("Chosen"), next);
    next->SetEnabled(false);
    EXPECT_EQ(OutlineRenderer::GetInstance("Chosen"), nullptr);
}

TEST_F(CameraEffectsTest, OnlySomethingTinyGetsAWideRim) {
    Ref<MeshRenderer> fence = MakeSquare({0, 0, 5}, Paint(red));
    fence->GetSceneObject()->AddComponent<OutlineTarget>()->key = "Chosen";
    Ref<OutlineRenderer> outlines = camera->GetSceneObject()->AddComponent<OutlineRenderer>();
    outlines->SetEnabled(false);
    outlines->key = "Chosen";
    outlines->blurScale = 3;
    outlines->SetEnabled(true);
    auto rimReaches = [&](float width, float height, float x) {
        fence->GetTransform()->SetLocalScale({width, height, 1});
        Step();
        return At(x, 0).r > 60;
    };
    EXPECT_FALSE(rimReaches(1, 0.1f, 2.2f)) << "low, but wide";
    EXPECT_TRUE(rimReaches(0.02f, 0.02f, 0.2f)) << "tiny";
}

TEST_F(CameraEffectsTest, TheLensShowsThingsWhereTheyAreTouched) {
    camera->isOrthographic = false;
    camera->fieldOfView = 60;
    Ref<FisheyeLensRenderer> lens = camera->GetSceneObject()->AddComponent<FisheyeLensRenderer>();
    SetScreen(160, 90);
    Step();
    EXPECT_NEAR(FisheyeLensRenderer::CalcMaxOutputFieldOfViewYRadian(*camera), 0.425f, 1e-3f);
    for (Vector2 shown :
         {Vector2{0.5f, 0.5f}, Vector2{0.2f, 0.5f}, Vector2{0.6f, 0.8f}, Vector2{0.9f, 0.9f}}) {
        Vector2 straight = lens->Map({shown}).vpos;
        Ref<MeshRenderer> dot =
            MakeSquare(camera->ViewportToWorld({straight.x, straight.y, 10}), Paint(red), 0.4f);
        Step();
        EXPECT_EQ(Shown(int(160 * shown.x), int(90 * shown.y)), red) << shown.x;
        DestroyNow(dot->GetSceneObject());
    }
    EXPECT_LT(lens->Map({{0.7f, 0.5f}}).vpos.x, 0.7f) << "it bulges";
    EXPECT_NEAR(lens->Map({{1, 1}}).vpos.x, 1, 1e-4f);
    EXPECT_TRUE(
        AreClose(FisheyeLensRenderer::MapAspect(FisheyeLensRenderer::ToOrigin({1, 0})), {16 / 9.f, -1}));
    lens->SetEnabled(false);
    EXPECT_EQ(lens->Map({{0.7f, 0.5f}}).vpos, Vector2(0.7f, 0.5f));
    EXPECT_EQ(lens->ScaleFactor(), 1);
}

TEST_F(CameraEffectsTest, WhatIsFrozenIsDrawnOnce) {
    Ref<FreezeRenderCamera> freezer = camera->GetSceneObject()->AddComponent<FreezeRenderCamera>();
    Ref<MeshRenderer> wall = MakeSquare({0, 0, 10}, Paint(red), 2),
                      ball = MakeSquare({-1, 0, 5}, Paint(green), 0.5f);
    Ref<SceneObject> label = SceneObject::Create("Label", wall->GetTransform());
    label->SetLayer(1);
    // Also while the game is paused.
    Time::SetScale(0);
    Step(20);
    Time::SetScale(1);
    EXPECT_EQ(At(1, 0), red);
    EXPECT_EQ(At(-1, 0), green);

    FreezeRenderCameraExtension::FreezeRenderObject(wall->GetSceneObject());
    Step();
    EXPECT_EQ(At(1, 0), red);
    EXPECT_EQ(At(-1, 0), green) << "the old picture covers the change";
    EXPECT_EQ(wall->GetSceneObject()->Layer(), 2);
    Step(20);
    wall->SetSharedMaterials({Paint(blue)});
    ball->GetTransform()->SetPosition({1, 0, 5});
    Step();
    EXPECT_EQ(At(-1, 0), red) << "still the picture";
    EXPECT_EQ(At(1, 0), green);
    ball->GetTransform()->SetPosition({1, 0, 15});
    Step();
    EXPECT_EQ(At(1, 0), red) << "behind it";
    ball->GetTransform()->SetPosition({3, 0, 15});
    Step();
    EXPECT_EQ(At(3, 0), green) << "beside it";

    // Switched off, its camera is as any other.
    freezer->SetEnabled(false);
    Ref<SceneObject> rubbish = SceneObject::Create("Rubbish");
    freezer->DestroyObject(rubbish);
    Step();
    EXPECT_FALSE(rubbish);
    EXPECT_EQ(At(0, 0), blue);
    wall->SetSharedMaterials({Paint(red)});
    Step();
    EXPECT_EQ(At(0, 0), red);
    freezer->SetEnabled(true);
    for (int i = 0; i < 20; i++) {
        Step();
        EXPECT_EQ(At(0, 0), red) << i;
        EXPECT_EQ(At(3, 0), green) << i;
    }
    wall->SetSharedMaterials({Paint(blue)});
    Step();
    EXPECT_EQ(At(0, 0), red);

    freezer->SetDirty();
    Step(20);
    EXPECT_EQ(At(0, 0), blue);
    FreezeRenderCameraExtension::UnfreezeRenderObject(wall->GetSceneObject());
    Step(20);
    EXPECT_EQ(wall->GetSceneObject()->Layer(), 0);
    wall->GetTransform()->SetPosition({-5, 0, 10});
    Step();
    EXPECT_EQ(At(0, 0), black);
    EXPECT_EQ(At(-5, 0), blue);
    FreezeRenderCameraExtension::DestroyFreezeRenderObject(wall->GetSceneObject());
    Step(20);
    EXPECT_FALSE(wall);
    EXPECT_EQ(At(-5, 0), black);
}

}  // namespace
}  // namespace Zelk
