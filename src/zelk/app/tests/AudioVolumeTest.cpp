/*
 * Follows a volume from the slider through the saved settings to the decibels that the mixer
 * holds. Settings keep what the player chose, while the manager combines it with requests and an
 * added value and passes the result on. The tests compare both ends, and restart the singletons to
 * see what was stored. The last one watches which listener is reported as others drop out.
 */
#include "engine/assets/Assets.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioMixer.h"
#include "engine/device/RecordingDevice.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/sound/AudioListenerManager.h"
#include "zelk/app/sound/AudioVolumeManager.h"
#include "zelk/app/sound/AudioVolumeSettings.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

/// With the game's own mixer.
class AudioVolumeTest : public FrameFixture {
protected:
    AudioVolumeTest() {
        Device::Replace(&device);
        Assets::SetFolders({Assets::FolderOfProgram()});
    }
    // The singletons finish while the device and the folders are still in place. The device is a
    // member, so it must be taken out of use here, before it is destroyed.
    ~AudioVolumeTest() override {
        SingletonUtil::FinishAll();
        Assets::SetFolders({});
        Device::Replace(nullptr);
    }
    // The mixer's parameter is the group's name with "Volume" behind it, such as "BGMVolume". A
    // group without one would leave nothing to dereference.
    static float InMixer(const std::string& group) {
        return *AudioVolumeManager::Instance()->GetAudioMixer()->TryGetVolume(group + "Volume");
    }

    RecordingDevice device;
};

TEST_F(AudioVolumeTest, SlidersBecomeDecibels) {
    struct Case {
        float slider, saved, savedSlider, live;
    };
    // Saved decibels are linear, 80 * slider - 80, so 0.25 gives -60. The mixer gets 80 *
    // sqrt(slider) - 80: 0.25 gives -40, and 0.75 gives -10.718. A slider of 0.0005 counts as 0,
    // and 3 as 1.
    for (const Case& test : {Case{0.0005f, -80, 0, -80}, Case{0.25f, -60, 0.25f, -40},
                             Case{0.75f, -20, 0.75f, -10.7180f}, Case{1, 0, 1, 0}, Case{3, 0, 1, 0}}) {
        SCOPED_TRACE(test.slider);
        AudioVolumeSettings::Instance()->SetVolume0To1("BGM", test.slider);
        EXPECT_FLOAT_EQ(AudioVolumeSettings::Instance()->GetVolumeDecibel("BGM"), test.saved);
        EXPECT_FLOAT_EQ(AudioVolumeSettings::Instance()->GetVolume0To1("BGM"), test.savedSlider);
        EXPECT_NEAR(InMixer("BGM"), test.live, 0.001f);
        EXPECT_NEAR(AudioVolumeManager::Instance()->GetVolume0To1("BGM"), test.savedSlider, 1e-5f);
    }
    EXPECT_EQ(InMixer("SE"), 0);
}

TEST_F(AudioVolumeTest, SavesOnlyWhatChanges) {
    int changes = 0;
    Ref<AudioVolumeSettings> settings = AudioVolumeSettings::Instance();
    Subscription counting = settings->OnValue().Skip(1).Subscribe([&](const auto&) { changes++; });
    // The step to -20 is one change, and the tiny difference after it is none. The values 6 and 0
    // make one more between them, as 0 is the upper limit.
    for (float decibel : {-20.f, -20.000001f, 6.f, 0.f}) settings->SetVolumeDecibel("SE", decibel);
    EXPECT_EQ(changes, 2);
    settings->SetVolumeDecibel("SE", -12);
    settings->Save();
    SingletonUtil::FinishAll();
    EXPECT_EQ(AudioVolumeSettings::Instance()->GetVolumeDecibel("SE"), -12);
}

TEST_F(AudioVolumeTest, TheQuietestRequestCounts) {
    Ref<AudioVolumeManager> manager = AudioVolumeManager::Instance();
    manager->VolumeDecibel("SE")->Set(-10);
    auto quiet = manager->Register("SE", -30, true);
    // This one is the lowest but not enabled, so -30 counts until it is switched on. With both low
    // requests gone, the player's own -10 is lower than the 0 of the last.
    auto silent = manager->Register("SE", -80, false);
    auto loud = manager->Register("SE", 0, true);
    EXPECT_EQ(InMixer("SE"), -30);
    silent->SetEnabled();
    EXPECT_EQ(InMixer("SE"), -80);
    silent->Dispose();
    quiet->Dispose();
    EXPECT_EQ(InMixer("SE"), -10);

    manager->SetVolumeAddDecibel(-75);
    EXPECT_EQ(InMixer("SE"), -10);
    // The added value reaches the mixer only with this call. SE would be -10 - 75 = -85 and stops
    // at the lower limit of -80; BGM is 0 - 75 = -75.
    manager->ResetVolume();
    EXPECT_EQ(InMixer("SE"), -80);
    EXPECT_EQ(InMixer("BGM"), -75);
}

TEST_F(AudioVolumeTest, KnowsTheGroupsOfTheMixer) {
    Ref<AudioVolumeManager> manager = AudioVolumeManager::Instance();
    EXPECT_THAT(manager->GetKeys(), testing::ElementsAre("BGM", "SE", "SE3D", "Other", "ScreenShot"));
    EXPECT_THAT(manager->GetHierarchyKeys(),
                testing::ElementsAre("BGM", "SE", "SE/SE3D", "Other", "ScreenShot"));
    EXPECT_EQ(manager->GetAudioMixerGroup("SE3D")->Name(), "SE3D");

    std::vector<std::string> log;
    Log::Listener listener([&](const Log::Entry& entry) { log.push_back(entry.text); });
    EXPECT_FALSE(manager->GetAudioMixerGroup("Sea"));
    EXPECT_FALSE(manager->VolumeDecibel("Sea"));
    // An unknown group still gives a token, so callers need no check for null, but it cannot be
    // enabled. Each of the three lookups logs once, and SetEnabled adds no fourth entry.
    auto token = manager->Register("Sea", 0, true);
    token->SetEnabled();
    EXPECT_FALSE(token->Enabled());
    EXPECT_THAT(log, testing::ElementsAre("Not contain a name: Sea", "Not contain a name: Sea",
                                          "Not contain a name: Sea"));
}

TEST_F(AudioVolumeTest, TellsWhoHears) {
    Ref<AudioListener> first = SceneObject::Create("First")->AddComponent<AudioListener>();
    Ref<AudioListener> second = SceneObject::Create("Second")->AddComponent<AudioListener>();
    std::vector<Ref<AudioListener>> heard;
    Subscription listening = AudioListenerManager::Instance()->OnAudioListener().Subscribe(
        [&](const Ref<AudioListener>& listener) { heard.push_back(listener); });
    first->GetSceneObject()->SetActive(false);
    Step(2);
    second->SetEnabled(false);
    Step(2);
    // The subscriber hears of the present listener first, then of the one that takes over, and of
    // null when none is left.
    EXPECT_THAT(heard, testing::ElementsAre(first, second, nullptr));
}

}  // namespace
}  // namespace Zelk
