#include <gtest/gtest.h>

#include "Player.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/scene/Scene.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/sound/AudioVolumeSettings.h"
#include "zelk/input/cameras/CameraOperationSettings.h"

using namespace Engine;

namespace {

/// Plays from this screen, as often as wanted with the same saved data.
class OptionsPlayTest : public testing::Test {
protected:
    OptionsPlayTest() { Open(); }
    void Open() {
        player.reset();
        player = std::make_unique<Player>("Option", PixelSize{640, 360});
    }
    void Go(const std::string& button, const std::string& scene) {
        player->Tap(button);
        player->WaitForScene(scene);
    }

    TemporaryDataFolder data;
    std::unique_ptr<Player> player;
};

TEST_F(OptionsPlayTest, WhatThePlayerChoosesIsKept) {
    EXPECT_EQ(player->TextOf("Title/Text"), "Settings");
    EXPECT_EQ(player->Get<Slider>("SESlider").Value(), 1);
    player->Tap("JapaneaseToggle");
    player->Drag("BGMSlider", {-200, 0});
    player->Drag("SESlider", {-20, 0});
    player->Tap("CameraVerticalToggle");
    float effects = player->Get<Slider>("SESlider").Value();
    player->Wait(10);
    player->Look("Option");
    Go("LicenseButton", "Licenses");

    Open();
    EXPECT_EQ(player->TextOf("Title/Text"), "せってい");
    EXPECT_TRUE(player->Get<Toggle>("JapaneaseToggle").IsOn());
    EXPECT_EQ(player->Get<Slider>("BGMSlider").Value(), 0);
    EXPECT_EQ(Zelk::AudioVolumeSettings::Instance()->GetVolumeDecibel("BGM"), -80);
    EXPECT_GT(effects, 0.1f);
    EXPECT_LT(effects, 0.9f);
    EXPECT_NEAR(player->Get<Slider>("SESlider").Value(), effects, 1e-4f);
    EXPECT_FALSE(player->Get<Toggle>("CameraHorizontalToggle").IsOn());
    EXPECT_TRUE(player->Get<Toggle>("CameraVerticalToggle").IsOn());
    EXPECT_TRUE(Zelk::CameraOperationSettings::Instance()->InvertUpAndDown());
}

TEST_F(OptionsPlayTest, AGamepadBeginsAtTheMusic) {
    player->Press(GamepadButton::Y);  // Does nothing here, but shows that there is a gamepad.
    player->WaitSeconds(0.5);
    player->Look("OptionGamepad");
    player->Press(GamepadButton::Left);
    EXPECT_LT(player->Get<Slider>("BGMSlider").Value(), 1);
    EXPECT_EQ(player->Get<Slider>("SESlider").Value(), 1);
}

TEST_F(OptionsPlayTest, AGamepadGoesOnFromTheKeyThatHasLedAway) {
    Zelk::SceneTransitionManager::Instance()->ClearSceneStack();  // The way here has ended.
    player->Press(GamepadButton::Y);
    player->WaitSeconds(0.5);
    player->Get<Selectable>("LicenseButton").Select();
    player->Press(GamepadButton::A);
    player->WaitForScene("Licenses");
    player->Press(GamepadButton::B);
    player->WaitForScene("Option");
    player->WaitSeconds(0.5);
    EXPECT_EQ(EventSystem::Current()->Selected(), player->Find("LicenseButton"));
}

TEST_F(OptionsPlayTest, LicencesCanBeRead) {
    Go("LicenseButton", "Licenses");
    player->Look("Licences");
    EXPECT_TRUE(player->TextOf("LicenceText").find("Open Font License") != std::string::npos);
    const Transform& list = *player->Find("LicenceText")->GetTransform()->Parent();
    EXPECT_GT(list.ChildCount(), 20);
    auto& view = player->Get<ScrollView>("Scroll View");
    player->Drag("Scroll View", {0, 100});
    player->WaitSeconds(2);
    float dragged = view.NormalizedPosition().y;
    EXPECT_LT(dragged, 1);
    player->Do(InputPlayer::MoveRightStick({0, -1}, 30));
    EXPECT_LT(view.NormalizedPosition().y, dragged);
    Input::Send(InputEvent::FromText("gamepad 0 disconnect"));
    player->Wait(5);
    player->Tap("BackButton");
    EXPECT_TRUE(std::ranges::any_of(Scenes::FindAll<AudioSource>(), [](const Ref<AudioSource>& source) {
        return source->IsPlaying() && source->Clip()->Name().ends_with("s_cancel");
    }));
    player->WaitForScene("Option");
}

TEST_F(OptionsPlayTest, ATrainRunsBesideTheNames) {
    Go("StaffrollButton", "Staffroll");
    player->WaitUntil("the train", [&] { return bool(player->TryFind("Photo/TrainViewer")); });
    player->WaitSeconds(2);
    player->Look("Staffroll");
    EXPECT_TRUE(player->Get<RawImage>("TrainViewer").GetTexture());
    auto& names = player->Get<ScrollView>("View");
    float before = names.NormalizedPosition().y;
    EXPECT_LT(before, 1);
    player->PutFinger(player->PlaceOf("View"));  // To read them.
    player->WaitSeconds(1);
    EXPECT_NEAR(names.NormalizedPosition().y, before, 0.01f);
    player->LiftFinger();
    player->WaitSeconds(1);
    EXPECT_LT(names.NormalizedPosition().y, before - 0.01f);

    // It is the same one after a slide from the edge that does not lead back.
    std::vector<Ref<Scene>> film = Scenes::Loaded();
    player->PutFinger({2, 180});
    player->MoveFinger({200, 180});
    EXPECT_TRUE(Zelk::SceneTransitionManager::Instance()->IsBusy());
    player->MoveFinger({180, 180}, 20);
    player->LiftFinger();
    player->WaitForTransition();
    EXPECT_TRUE(player->Sees("BackButton"));
    EXPECT_TRUE(player->TryFind("Photo/TrainViewer"));
    EXPECT_EQ(Scenes::Loaded(), film);
    Go("BackButton", "Option");
    EXPECT_EQ(Scenes::Loaded().size(), 1u);

    // Also before it has come.
    Go("StaffrollButton", "Staffroll");
    Go("BackButton", "Option");
    player->WaitSeconds(1);
    EXPECT_EQ(Scenes::Loaded().size(), 1u);
}

}  // namespace
