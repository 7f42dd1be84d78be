#include "engine/scene/SceneFile.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/rendering/tests/CaptureFixture.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/covers/BluredAndFreezedGameScreen.h"
#include "zelk/ui/effects/TextAlphaAnim.h"
#include "zelk/ui/effects/UIDummy.h"
#include "zelk/ui/effects/UIFollowTarget.h"

namespace Zelk {
namespace {

/// What stands between the UI and the scene behind it.
class SceneEffectsTest : public CaptureFixture {
protected:
    void SetUp() override {
        CaptureFixture::SetUp();
        Assets::SetFolders({Assets::FolderOfProgram()});
        ApplicationUtil::Initialize();
        TimeManager::Instance();
        MakeScene();
    }
    void TearDown() override {
        CaptureFixture::TearDown();
        Assets::SetFolders({});
    }
    static void Read(const std::string& text) {
        SceneFile::ReadScene(ReadYaml(text, "test.yaml"), *Scenes::Active());
    }
};

TEST_F(SceneEffectsTest, AStillTakesThePlaceOfTheGame) {
    const Ref<BluredAndFreezedGameScreen>& still = BluredAndFreezedGameScreen::Instance();
    Step(2);
    auto request = still->Register(true);
    FrameLoop::Step();  // Without any time, as the first frame of the program.
    Step(30);
    EXPECT_TRUE(camera->IsEnabled());
    Step(30);
    EXPECT_FALSE(camera->IsEnabled());
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), "RGBW");
    // It does not follow the scene.
    DestroyNow(squares[0]->GetSceneObject());
    Step(2);
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), "RGBW");

    request->Dispose();
    Step();
    EXPECT_TRUE(camera->IsEnabled());
    EXPECT_EQ(CameraHolder::Main(), camera);
    Step(60);
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), ".GBW");
}

TEST_F(SceneEffectsTest, ACanvasLiesBehindTheSceneOrBeforeIt) {
    DestroyNow(squares[0]->GetSceneObject());
    for (const auto& [order, seen] : {std::pair("0", "WGBW"), {"1", "WWWW"}}) {
        Read("UI: {+Canvas: , +ScreenSpaceCameraCanvas: {order: " + std::string(order) +
             "}, Paper: {rect: fill, +RawImage: }}");
        Step(2);
        EXPECT_EQ(Quarters(Graphics::ReadFrame()), seen) << order;
        DestroyNow(Find("%Paper")->GetTransform()->Parent()->GetSceneObject());
    }
}

TEST_F(SceneEffectsTest, TheUIFollowsThingsAndThingsFollowTheUI) {
    Read(R"(
Things: {Toy: {position: [1, 0.5, 60]}, Other: }
UI:
  +Canvas:
  Name: {rect: centre 0 0 4 4, +UIFollowTarget: {target: Toy}}
  Handle: {rect: bottom-left 8 4 4 4, +UIInverseFollowTarget: {target: Other, plane: true, planePoint: [0, 0, 60], planeNormal: [0, 0, -1]}}
)");
    Step(2);
    // The upper right quarter's middle, and the lower left one's.
    EXPECT_TRUE(AreClose(Find("%Name")->GetTransform()->Position(), Vector3{24, 12, 0}));
    EXPECT_TRUE(AreClose(Find("%Other")->GetTransform()->Position(), Vector3{-1, -0.5f, 60}));
}

TEST_F(SceneEffectsTest, ADummyKeepsAPlace) {
    Read(R"(
UI:
  +Canvas:
  Card: {rect: bottom-left 4 4 8 6, +Picture: , +UIDummy: , +Button: , Label: {+Text: {text: Hi}}}
  Next:
)");
    Ref<UIDummy> card = Find<UIDummy>("%Card");
    Ref<SceneObject> dummy = card->Value();
    card->GetTransform()->SetLocalPosition({});
    EXPECT_EQ(card->Value(), dummy);
    EXPECT_EQ(dummy->GetTransform()->SiblingIndex(), 1);
    EXPECT_TRUE(AreClose(dummy->GetTransform()->Position(), Vector3{4, 4, 0}));
    EXPECT_EQ(dummy->GetTransform()->ChildCount(), 0);
    EXPECT_EQ(dummy->Components().size(), 2u);
    card->Vanish();
    EXPECT_FALSE(dummy->IsActive());
    EXPECT_TRUE(AreClose(card->Value()->GetTransform()->Position(), Vector3{16, 8, 0}));
    DestroyNow(card->GetSceneObject());
    Step();
    EXPECT_FALSE(dummy);
}

TEST_F(SceneEffectsTest, ATextIsTypedOutAgainAndAgain) {
    Read("UI: {+Canvas: , Text: {+Text: {text: " + std::string(40, 'a') + "}, +TextAlphaAnim: }}");
    Ref<Text> text = Find<Text>("%Text");
    std::string seen;
    for (int quarter = 0; quarter < 42; quarter++) {
        Step(15);
        int count = text->MaxVisibleCharacters();
        seen += count == 0 ? '.' : count == 40 ? 'X' : '-';
    }
    EXPECT_EQ(seen, "..-----" + std::string(33, 'X') + "..");
}

}  // namespace
}  // namespace Zelk
