#include <gmock/gmock.h>

#include "HomeFolder.h"
#include "KitBuilder.h"
#include "Player.h"
#include "TownBuilder.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Jobs.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/device/Device.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "engine/ui/RawImage.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/common/tutorials/TutorialButton.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/watching/AutoViewState.h"
#include "game/layout/watching/PhotograperViewState.h"
#include "game/layout/watching/TakePictureState.h"
#include "game/layout/watching/TrainViewState.h"
#include "game/railway/IRail.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/program/LanguageSetting.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/ui/covers/ScreenCover.h"

using namespace Engine;
using testing::ElementsAre;
using Zelk::SceneTransitionManager;

namespace {

/// The first half hour with the game. With the environment variable PICTURES, each screen is kept in that
/// folder as it looks on wide, usual and narrow displays.
class RoadPlayTest : public testing::Test {
protected:
    static LayoutMode& Layout() { return *Scenes::TryFindFirst<LayoutMode>(); }
    static bool IsPlaying(const std::string& clip) {
        return std::ranges::any_of(Scenes::FindAll<AudioSource>(), [&](const Ref<AudioSource>& source) {
            return source->Clip() && source->Clip()->Name().ends_with(clip) && source->IsPlaying();
        });
    }
    static Ref<VirtualCamera> View() { return Zelk::VirtualCameraManager::Instance()->ActiveVC(); }
    static std::vector<std::string> ScenesThere() {
        std::vector<std::string> names;
        for (const Ref<Scene>& scene : Scenes::Loaded()) names.push_back(scene->Name());
        return names;
    }

    void Go(const std::string& button, const std::string& scene) {
        player.Tap(button);
        player.WaitForScene(scene);
        player.WaitSeconds(0.7);
        ReadTutorial();
    }
    /// A screen explains itself the first time.
    void ReadTutorial() {
        while (player.TryFind("TutorialDialog") && !HasFailure()) {
            if (!std::exchange(hasReadTutorial, true)) Look("Tutorial");
            player.Tap("NextButton");
            player.WaitSeconds(0.5);
        }
    }

    /// To something else on the same screen.
    void Press(const std::string& button, const std::string& next) {
        player.Tap(button);
        player.WaitUntil(next, [&] {
            return !SceneTransitionManager::Instance()->IsTransitionNow() && player.TryFind(next);
        });
        player.WaitSeconds(0.7);
        ReadTutorial();
    }
    template <class State>
    void Watch(const std::string& button) {
        player.Tap(button);
        player.WaitUntil(button, [] { return Layout().CurrentStateIs<State>(); });
        player.WaitSeconds(1.5);
        // A train may be in the tunnel.
        player.WaitUntil("the light", [] { return !Zelk::ScreenCover::Instance()->IsCover().Get(); });
        EXPECT_FALSE(player.TryFind("OKButton")) << player.TextOf("InformationText");
        Look(button.substr(0, button.find("Button")));
    }

    /// Seconds of play, without those in which pictures were taken.
    double Now() const { return Time::UnscaledNow() - secondsOfPictures; }
    void Look(const std::string& name) {
        if (!std::getenv("PICTURES")) return;
        double begin = Time::UnscaledNow();
        struct Display {
            const char* name;
            PixelSize size;
        };
        for (const Display& display :
             {Display{"", {1280, 720}}, {"Wide", {1600, 720}}, {"Narrow", {960, 720}}}) {
            Device::Current().SetResolution(display.size, false);
            player.WaitSeconds(0.3);
            player.Look(name + display.name + language);
        }
        Device::Current().SetResolution(usual, false);
        player.WaitSeconds(0.3);
        secondsOfPictures += Time::UnscaledNow() - begin;
    }

    // The road.

    void SeeLogoAndTitle() {
        player.WaitForScene("Logo");
        double begin = Now();
        player.WaitSeconds(1.5);
        Look("Logo");
        player.WaitSeconds(4);
        Look("LogoInformation");
        player.WaitForScene("Title");
        // With the transitions; the logo goes on while pictures are taken.
        if (secondsOfPictures == 0) EXPECT_NEAR(Now() - begin, 8.5, 0.8);
        player.WaitSeconds(1.2);
        EXPECT_TRUE(IsPlaying("b_title_short"));
        Look("Title");
    }

    void SeeTrainsAtHome() {
        Go("StartButton", "Home");
        EXPECT_EQ(SceneTransitionManager::Instance()->StackSize(), 1);
        EXPECT_TRUE(IsPlaying("b_home"));
        Ref<TrainCoach> car = Scenes::TryFindFirst<TrainCoach>();
        ASSERT_TRUE(car);
        Vector3 place = car->GetTransform()->Position(), ahead = View()->GetTransform()->Forward();
        player.WaitSeconds(2);
        EXPECT_GT(Distance(car->GetTransform()->Position(), place), 1);
        EXPECT_LT(Distance(View()->GetTransform()->Forward(), ahead), 0.001f) << "the town stays in view";
        Look("Home");
        Ref<VirtualCamera> view = View();
        player.WaitUntil("another view", [&] { return View() != view; });
    }

    /// A house stands and a train runs within a minute.
    void BuildTown() {
        double begin = Now();
        Go("GotoLayoutButton", "SelectLayout");
        EXPECT_THAT(ScenesThere(), ElementsAre("SelectLayout"));
        Look("SelectLayout");
        Go("Content/Layout06_pA", "Layout06_pA");
        EXPECT_EQ(View()->GetSceneObject()->Name(), "FirstCamPosition");
        Look("Layout");
        structures = Layout().PlacedModels().size();
        Press("EditButton", "StructureButton");
        Look("Edit");
        Press("StructureButton", "BackButtonUp");
        Look("Structures");
        TownBuilder(player).Bring(0, {-20, 0, 16});
        EXPECT_EQ(Layout().PlacedModels().size(), structures + 1);
        Press("BackButtonUp", "Train2Button");
        Press("Train2Button", "BackButtonUp");
        Look("Trains");
        TownBuilder(player).Bring(0, {0, 0, -27.9f});
        Press("BackButtonUp", "BackButton");
        Press("BackButton", "EditButton");
        EXPECT_LT(Now() - begin, 60);
    }

    void WatchTrainsAndTakePicture() {
        Watch<LayoutMode::AutoViewState>("AutoCameraButton");
        Watch<LayoutMode::TrainViewState>("TrainCameraButton");
        Watch<LayoutMode::PhotograperViewState>("CameramanCameraButton");
        Watch<LayoutMode::TakePictureState>("PhotographerModeButton");
        player.Tap("ShutterButton");
        player.WaitUntil("the photo", [&] { return player.Sees("OKButton"); });
        player.WaitSeconds(0.5);
        Look("PhotoTaken");
        EXPECT_EQ(home.CountPictures(), 1u);
        player.Tap("OKButton");
        player.WaitUntil("the keys", [&] { return player.Sees("ShutterButton"); });
        EXPECT_EQ(Time::Scale(), 1);
        Press("BackButton", "PhotographerModeButton");
        EXPECT_TRUE(Layout().CurrentStateIs<LayoutMode::PhotograperViewState>());
        Go("BackButton", "SelectLayout");
        EXPECT_THAT(ScenesThere(), ElementsAre("SelectLayout"));
    }

    void ComeBackToTown() {
        Go("Content/Layout06_pA", "Layout06_pA");
        EXPECT_EQ(Layout().PlacedModels().size(), structures + 1);
        Ref<TrainController> train = Layout().Rails()[1]->Train();
        ASSERT_TRUE(train);
        EXPECT_EQ(train->GetCount(), 2);
        EXPECT_TRUE(train->Running());
        Go("BackButton", "SelectLayout");
        Go("BackButton", "Home");
    }

    void PutKitTogether() {
        Go("GotoPuzzleButton", "SelectPuzzle");
        Look("SelectPuzzle");
        Press("Content/Item(Clone)", "EasyButton");
        Look("Difficulty");
        Press("EasyButton", "Content/Item0");
        Look("SelectKit");
        Go("Content/Item0", "PuzzleHouse_easy");
        Look("Puzzle");
        KitBuilder(player).Solve();
        player.WaitUntil("the result", [&] { return player.Sees("ResultView/ReturnButton"); });
        Look("PuzzleResult");
        Go("ResultView/ReturnButton", "SelectPuzzle");
        EXPECT_EQ(player.TextOf("ClearTimeText").substr(0, 3), "00:");
        for (const char* next : {"EasyButton", "Content/Item(Clone)"}) Press("BackButton", next);
        Go("BackButton", "Home");
    }

    void LookAround() {
        Go("GotoGallaryButton", "Gallary");
        Look("Gallary");
        Press("Item0", "Details");
        Look("GallaryTrain");
        Press("BackButton", "Item0");
        Go("BackButton", "Home");

        Go("GotoOptionButton", "Option");
        Look("Option");
        Go("StaffrollButton", "Staffroll");
        player.WaitUntil("the train", [&] { return bool(player.Get<RawImage>("TrainViewer").GetTexture()); });
        player.WaitSeconds(2);
        Look("Staffroll");
        Go("BackButton", "Option");
        EXPECT_THAT(ScenesThere(), ElementsAre("Option"));
        Go("LicenseButton", "Licenses");
        Look("Licences");
        Go("BackButton", "Option");
        Go("BackButton", "Home");
    }

    void PlayIn(const char* chosenLanguage) {
        language = chosenLanguage;
        Zelk::LanguageSetting::Instance()->SetLanguage(language);
        // What is read beside the game comes in the same frame each time, tutorials above all.
        Subscription steady = Zelk::ApplicationUtil::OnEarlyUpdate().Subscribe([] { FinishJobs(); });
        TutorialButton::SetOpensByItself(true);
        Zelk::Xor128::Instance().SetSeed(2);  // Which views it takes.
        player.DrawSeldom();
        SeeLogoAndTitle();
        SeeTrainsAtHome();
        BuildTown();
        WatchTrainsAndTakePicture();
        ComeBackToTown();
        PutKitTogether();
        LookAround();
    }

    static constexpr PixelSize usual{640, 360};
    std::string language;
    TemporaryDataFolder data;
    HomeFolder home;
    Player player{"InitializeScene", usual};
    bool hasReadTutorial = false;
    std::size_t structures = 0;
    double secondsOfPictures = 0;
};

TEST_F(RoadPlayTest, LeadsThroughTheGame) { PlayIn("English"); }

TEST_F(RoadPlayTest, InJapanese) {
    if (!std::getenv("PICTURES")) GTEST_SKIP() << "The road is the same, only its pictures are not.";
    PlayIn("Japanese");
}

}  // namespace
