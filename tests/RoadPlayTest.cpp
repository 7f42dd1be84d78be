#include <gmock/gmock.h>

#include "HomeFolder.h"
#include "Player.h"
#include "app/program/LanguageSetting.h"
#include "app/scenes/SceneTransitionManager.h"
#include "core/numbers/Xor128.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/device/Device.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "engine/ui/RawImage.h"
#include "front_end/start/SceneChanger.h"
#include "front_end/tutorials/TutorialButton.h"
#include "input/cameras/VirtualCameraManager.h"
#include "layout_mode/LayoutMode.h"
#include "layout_view/AutoViewState.h"
#include "layout_view/PhotograperViewState.h"
#include "layout_view/TakePictureState.h"
#include "layout_view/TrainCoach.h"
#include "layout_view/TrainViewState.h"
#include "ui/covers/ScreenCover.h"

using namespace Engine;
using testing::ElementsAre;
using Zelk::SceneTransitionManager;
using Zelk::SystemLanguage;

namespace {

/// The first half hour with the game. With the environment variable PICTURES, each screen is kept in that
/// folder as it looks on wide, usual and narrow displays, in English and in Japanese.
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

    /// The list of scenes ends with the one that the player is in.
    void WaitFor(const std::string& scene) {
        player.WaitUntil(scene, [&] {
            SceneTransitionManager& manager = *SceneTransitionManager::Instance();
            return manager.GetCurrentSceneInfo()->sceneName.ends_with(scene) && !manager.IsTransitionNow();
        });
    }
    void Go(const std::string& button, const std::string& scene) {
        player.Tap(button);
        WaitFor(scene);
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

    void Look(const std::string& name) {
        if (!std::getenv("PICTURES")) return;
        struct Display {
            const char* name;
            PixelSize size;
        };
        for (const Display& display :
             {Display{"", {1280, 720}}, {"Wide", {1600, 720}}, {"Narrow", {960, 720}}})
            for (const char* language : {"English", "Japanese"}) {
                Device::Current().SetResolution(display.size, false);
                Zelk::LanguageSetting::Instance()->SetLanguage(language);
                player.Wait(4);
                player.Look(name + display.name + language);
            }
        Zelk::LanguageSetting::Instance()->SetLanguage(SystemLanguage::English);
        Device::Current().SetResolution(usual, false);
        player.Wait(4);
    }

    static constexpr PixelSize usual{480, 270};
    TemporaryDataFolder data;
    HomeFolder home;
    Player player{"InitializeScene", usual};
};

TEST_F(RoadPlayTest, LeadsThroughTheGame) {
    TutorialButton::SetOpensByItself(true);
    Zelk::Xor128::Instance().SetSeed(1);  // Which views it takes.
    WaitFor("Logo");
    double begin = Time::UnscaledNow();
    player.WaitSeconds(1.5);
    Look("Logo");
    player.WaitSeconds(4);
    Look("LogoInformation");
    WaitFor("Title");
    EXPECT_NEAR(Time::UnscaledNow() - begin, 8.5, 0.8);  // With the transitions.
    player.WaitSeconds(1.2);
    EXPECT_TRUE(IsPlaying("b_title_short"));
    Look("Title");

    Go("StartButton", "Home");
    EXPECT_EQ(SceneTransitionManager::Instance()->StackSize(), 1);
    EXPECT_TRUE(IsPlaying("b_home"));
    player.WaitSeconds(1);
    Ref<TrainCoach> car = Scenes::TryFindFirst<TrainCoach>();
    ASSERT_TRUE(car);
    Vector3 place = car->GetTransform()->Position();
    player.WaitSeconds(2);
    EXPECT_GT(Distance(car->GetTransform()->Position(), place), 1);
    Look("Home");
    Ref<VirtualCamera> view = View();
    player.WaitUntil("another view", [&] { return View() != view; });

    Go("GotoLayoutButton", "SelectLayout");
    EXPECT_THAT(ScenesThere(), ElementsAre("SelectLayout"));
    Look("SelectLayout");
    Go("Content/Layout06_pA", "Layout06_pA");
    EXPECT_EQ(View()->GetSceneObject()->Name(), "FirstCamPosition");
    player.WaitUntil("the tutorial", [&] { return player.Sees("NextButton"); });
    player.WaitSeconds(0.5);
    Look("Tutorial");
    while (player.TryFind("TutorialDialog")) {
        player.Tap(player.Sees("NextButton") ? "NextButton" : "FinishButton");
        player.WaitSeconds(0.5);
    }
    Look("Layout");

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
    player.Tap("BackButton");
    player.WaitUntil("the way back", [] {
        return Layout().CurrentStateIs<LayoutMode::PhotograperViewState>() &&
               !SceneTransitionManager::Instance()->IsTransitionNow();
    });
    player.WaitSeconds(0.5);
    Go("BackButton", "SelectLayout");
    EXPECT_THAT(ScenesThere(), ElementsAre("SelectLayout"));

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
}

}  // namespace
