/*
 * Reads one pixel to see which layer is on top: the camera's red, the green sign of the UI, or the
 * black cover. The cover is held by requests, and the spare camera is checked for being reset at
 * each use.
 */
#include "zelk/app/display/BlackScreen.h"

#include "engine/rendering/Camera.h"
#include "zelk/app/display/DummyCamera.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class BlackScreenTest : public LibraryUiTest {
protected:
    Color32 Shown() {
        Step(2);
        return UiTest::Shown(96, 54);
    }
};

TEST_F(BlackScreenTest, CoversGameAndUIWhileAnyRequestIsEnabled) {
    const Color32 red(255, 0, 0), green(0, 255, 0), black(0, 0, 0);
    Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    camera->clearMode = ClearMode::Color;
    camera->background = red;
    Read("UI: {+Canvas: , Sign: {rect: fill, +Picture: {color: \"#00FF00\"}}}");
    // Without an argument the request starts disabled, so the sign stays visible.
    auto first = BlackScreen::Instance()->Register();
    EXPECT_EQ(Shown(), green);
    auto second = BlackScreen::Instance()->Register(true);
    first->SetEnabled();
    EXPECT_EQ(Shown(), black);
    // The first request is still enabled, so the screen stays black until that one is switched off
    // too.
    second->Dispose();
    EXPECT_EQ(Shown(), black);
    first->SetEnabled(false);
    EXPECT_EQ(Shown(), green);
    Find("Sign")->SetActive(false);
    EXPECT_EQ(Shown(), red);
}

TEST_F(BlackScreenTest, ASpareCameraIsAlwaysAsNew) {
    const Ref<DummyCamera>& dummy = DummyCamera::Instance();
    Ref<Camera> camera = dummy->UseTempCamera();
    camera->isOrthographic = true;
    camera->GetTransform()->SetPosition({1, 2, 3});
    dummy->GetSceneObject()->SetActive(true);
    EXPECT_TRUE(camera->IsActiveAndEnabled());
    Step();
    // The camera is lent for one frame: a step switches it off, and the next use must undo the
    // changed projection and position.
    EXPECT_FALSE(camera->IsActiveAndEnabled());
    camera = dummy->UseTempCamera();
    EXPECT_FALSE(camera->isOrthographic);
    EXPECT_TRUE(AreClose(camera->ViewportToRay({0.5f, 0.5f}).direction, Vector3(0, 0, 1)));
    EXPECT_EQ(camera->GetTransform()->Position(), Vector3(0, 0, -10));
}

}  // namespace
}  // namespace Zelk
