#include "game/common/MirokAudioManager.h"

#include <unistd.h>

#include <numbers>

#include "engine/assets/Assets.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/SoundFile.h"
#include "engine/audio/tests/AudioTest.h"
#include "engine/base/Data.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/controls/Toggle.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/sound/AudioVolumeManager.h"
#include "zelk/app/time/TimeManager.h"

using namespace Engine;
using namespace Zelk;
using testing::ElementsAre;

namespace {

/// Every sound is a tone, so that one hears which of them play, and how loud.
class MirokAudioManagerTest : public AudioTest {
protected:
    static constexpr std::pair<const char*, int> tones[] = {{"BGM/b_low", 500},
                                                            {"BGM/b_middle", 1000},
                                                            {"BGM/b_high", 2000},
                                                            {"Jingle/j_end", 4000},
                                                            {"SE/s_click", 8000}};

    MirokAudioManagerTest() {
        for (auto [name, frequency] : tones) {
            std::string path = folder + "/sounds/" + name + ".ogg";
            Files::CreateFolder(path.substr(0, path.rfind('/')));
            std::vector<float> samples(frequency == 8000 ? 96000 : 48000);
            for (std::size_t i = 0; i < samples.size(); i++)
                samples[std::size_t(i)] =
                    0.25f * float(std::sin(2 * std::numbers::pi * frequency * double(i) / 48000));
            SoundFile::Write(path, samples, 1, 48000, 1);
        }
        Assets::SetFolders({folder, Assets::FolderOfProgram()});
        TimeManager::Instance();
        ApplicationUtil::Initialize();
        Step(0);
        audio = MirokAudioManager::Instance();
    }
    ~MirokAudioManagerTest() override {
        SingletonUtil::FinishAll();
        Assets::SetFolders({});
        Files::Delete(folder);
    }

    void Wait(double seconds) {
        for (double end = clock.Seconds() + seconds - 1e-6; clock.Seconds() < end;) Step(1 / 64.);
    }
    /// How loud the sound is now, as a part of its full loudness.
    float LevelOf(std::string_view name) {
        auto found = std::ranges::find(tones, name, [](auto& tone) { return std::string_view(tone.first); });
        std::vector<float> heard = Hear(1 / 30.).left;
        double sine = 0, cosine = 0;
        for (std::size_t i = 0; i < heard.size(); i++) {
            double angle = 2 * std::numbers::pi * found->second * double(i) / 48000;
            sine += heard[i] * std::sin(angle);
            cosine += heard[i] * std::cos(angle);
        }
        return float(std::hypot(sine, cosine) * 2 / double(heard.size()) / 0.25);
    }

    const std::string folder = testing::TempDir() + "Audio" + std::to_string(getpid());
    Ref<MirokAudioManager> audio;
    static constexpr float near = 0.06f;
};

TEST_F(MirokAudioManagerTest, MusicGoesOverIntoTheNext) {
    audio->PlayBGM("b_low", 1);
    Wait(0.5);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 0.5f, near);
    Wait(0.5);
    audio->PlayBGM("b_low", 1);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 1, near) << "the same again";

    Time::SetScale(0);
    audio->PlayBGM("b_middle", 1);
    Wait(0.25);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 0.75f, near);
    EXPECT_NEAR(LevelOf("BGM/b_middle"), 0.28f, near);
    Wait(1);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 0, near);
    EXPECT_NEAR(LevelOf("BGM/b_middle"), 1, near);
    Time::SetScale(1);

    audio->StopBGM(0.25);
    Wait(0.3);
    EXPECT_NEAR(LevelOf("BGM/b_middle"), 0, near);
    audio->Play("b_middle");
    Wait(0.6);
    EXPECT_NEAR(LevelOf("BGM/b_middle"), 1, near) << "once more after a stop";
}

TEST_F(MirokAudioManagerTest, AThirdPieceIsNotStoppedByAnEarlierFade) {
    audio->PlayBGM("b_low", 1);
    Wait(0.25);
    audio->PlayBGM("b_middle", 1);
    Wait(0.25);
    audio->PlayBGM("b_high", 1);
    Wait(0.05);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 0, near);
    Wait(1.5);
    EXPECT_NEAR(LevelOf("BGM/b_middle"), 0, near);
    EXPECT_NEAR(LevelOf("BGM/b_high"), 1, near);
}

TEST_F(MirokAudioManagerTest, MusicFallsSilentForAJingle) {
    audio->PlayBGM("b_low", 0.5f);
    Wait(0.25);
    audio->Play("j_end");
    Wait(0.5);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 0, near) << "though it was still to become louder";
    EXPECT_NEAR(LevelOf("Jingle/j_end"), 1, near);
    Wait(0.5 + 0.9);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 0, near) << "for a second after the jingle";
    Wait(0.55);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 0.5f, 0.1f);
    Wait(0.6);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 1, near);
}

TEST_F(MirokAudioManagerTest, EffectsOfOneMomentAreOne) {
    std::vector<std::string> log;
    Log::Listener listener([&](const Log::Entry& entry) { log.push_back(entry.text); });
    audio->Play("s_click");
    audio->Play("s_click");
    EXPECT_THAT(log, ElementsAre("Multiple SE SE/s_click"));
    EXPECT_NEAR(LevelOf("SE/s_click"), 1, near);
    log.clear();
    // No more than there are sources for.
    for (int i = 0; i < 20; i++) {
        Wait(0.08);
        audio->PlaySE("s_click");
    }
    audio->Play("click");
    EXPECT_THAT(log, ElementsAre());
    for (const char* name : {"s_none", "j_none", "b_none"}) audio->Play(name);
    EXPECT_THAT(log, ElementsAre("Nothing SE/s_none", "Nothing Jingle/j_none", "Nothing BGM/b_none"));
}

TEST_F(MirokAudioManagerTest, OfTogglesInAGroupOnlyTheChosenOneIsHeard) {
    std::vector<std::string> log;
    Log::Listener listener([&](const Log::Entry& entry) { log.push_back(entry.text); });
    Ref<SceneObject> pattern = SceneFile::ReadTemplate(ReadYaml(R"(
Keys:
  +ToggleGroup:
  each: {+Toggle: {group: Keys}, +AudioPlayButton: {key: s_click}}
  A: {+Toggle: {isOn: true}}
  B: {}
)",
                                                                "test.yaml"));
    Ref<SceneObject> keys = Instantiate(pattern);
    Step(0);
    EXPECT_NEAR(LevelOf("SE/s_click"), 0, near);
    keys->GetTransform()->TryFindChild("B")->GetSceneObject()->GetComponent<Toggle>().SetOn(true);
    EXPECT_NEAR(LevelOf("SE/s_click"), 1, near);
    EXPECT_THAT(log, ElementsAre()) << "and not twice";
    DestroyNow(keys);
    DestroyNow(pattern);
}

TEST_F(MirokAudioManagerTest, SoundsOfASceneEndWithIt) {
    Ref<SceneObject> pattern = SceneFile::ReadTemplate(ReadYaml(R"(
Sounds:
  +MirokAudioClips:
    clips:
      - {name: b_low, audioClip: BGM/b_low}
      - {name: s_click, audioClip: SE/s_click}
)",
                                                                "scene"));
    Ref<SceneObject> object = Instantiate(pattern);
    DestroyNow(pattern);
    Ref<MirokAudioClips> clips = object->TryGetComponent<MirokAudioClips>();
    EXPECT_EQ(audio->Get("SE"), clips);
    EXPECT_EQ(clips->TryGetClip("s_click"), clips->TryGetClip(1));
    EXPECT_FALSE(clips->TryGetClip("b_high"));
    EXPECT_FALSE(clips->TryGetClip(2));

    audio->PlayBGM("b_low", 0);
    audio->Play("s_click");
    Wait(0.1);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 1, near);
    DestroyNow(object);
    Wait(0.1);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 0, near);
    EXPECT_NEAR(LevelOf("SE/s_click"), 0, near);
    audio->PlayBGM("b_low", 0);
    Wait(0.1);
    EXPECT_NEAR(LevelOf("BGM/b_low"), 1, near) << "it was forgotten, so it plays again";
}

TEST_F(MirokAudioManagerTest, ACutSilencesTheSceneForAMoment) {
    Ref<SceneObject> object = SceneObject::Create("Camera");
    object->SetTag("MainCamera");
    object->AddComponent<Camera>();
    Ref<AudioListener> listener = object->AddComponent<AudioListener>();
    auto volume = [] { return AudioVolumeManager::Instance()->GetVolume0To1("SE3D"); };
    Step(1 / 64.);
    EXPECT_NEAR(volume(), 1, 1e-4f);
    for (int i = 0; i < 2; i++) {
        audio->OneTimeMute();
        EXPECT_FALSE(listener->IsEnabled());
        EXPECT_EQ(volume(), 0);
    }
    Step(1 / 64.);
    EXPECT_TRUE(listener->IsEnabled());
    EXPECT_EQ(volume(), 0);
    Wait(0.1);
    EXPECT_NEAR(volume(), 0.5f, 0.1f);
    Wait(0.15);
    EXPECT_NEAR(volume(), 1, 1e-4f);
}

}  // namespace
