
#include "engine/assets/Assets.h"
#include "engine/audio/AudioMixer.h"
#include "engine/audio/tests/AudioTest.h"
#include "engine/base/Data.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneFile.h"

namespace Engine {
namespace {

/// The game's own sounds, as the build makes them.
class GameSoundsTest : public AudioTest {
protected:
    GameSoundsTest() { Assets::SetFolders({Assets::FolderOfProgram()}); }
    ~GameSoundsTest() override { Assets::SetFolders({}); }
};

TEST_F(GameSoundsTest, AreThereAndEquallyLoud) {
    struct Case {
        const char* name;
        double shortest, longest;
        bool loops;
    };
    for (const Case& each :
         {Case{"BGM/b_title_short", 30, 90, true}, Case{"BGM/b_home", 60, 120, true},
          Case{"BGM/b_maingame1", 60, 120, true}, Case{"Jingle/j_stage_clear", 3, 8, false},
          Case{"SE/s_push", .1, 1, false}, Case{"SE/s_cancel", .1, 2, false}, Case{"SE/s_fit", .1, 2, false},
          Case{"SE/s_shutter", .1, 1, false}, Case{"SE/s_crossing", .1, 2, false},
          Case{"SE/s_joint_low", 1.61, 4, true}}) {
        SCOPED_TRACE(each.name);
        Ref<AudioClip> clip = Assets::TryLoad<AudioClip>(each.name);
        ASSERT_TRUE(clip);
        EXPECT_GE(clip->Length(), each.shortest);
        EXPECT_LE(clip->Length(), each.longest);
        Ref<AudioSource> source = MakeSource(clip);
        source->SetLooping(each.loops);
        // From shortly before a loop's end on, over its seam.
        source->Play(each.loops ? clip->Length() - 1 : 0);
        std::vector<float> heard = Hear(2).left;
        EXPECT_GT(Peak(heard), .05f);
        EXPECT_LT(Peak(heard), .95f);
        EXPECT_EQ(source->IsPlaying(), each.loops || clip->Length() > 2);
        if (each.loops) {
            auto step = [&](int i) { return std::abs(heard[i + 1] - 2 * heard[i] + heard[i - 1]); };
            float most = 0, atSeam = 0;
            for (int i = 1000; i < 90000; i++) {
                float& which = std::abs(i - 48000) < 3 ? atSeam : most;
                which = std::max(which, step(i));
            }
            EXPECT_LT(atSeam, most / 2);
        }
        DestroyNow(source->GetSceneObject());
        Hear(.1);
    }
}

TEST_F(GameSoundsTest, HaveGroupsWhoseVolumesCanBeSet) {
    Ref<AudioMixer> mixer = Assets::TryLoad<AudioMixer>("GlobalAudioMixer");
    ASSERT_TRUE(mixer);
    std::vector<std::string> names;
    for (const Ref<AudioMixerGroup>& group : mixer->FindGroups("")) {
        names.emplace_back(group->Name());
        EXPECT_TRUE(mixer->SetVolume(names.back() + "Volume", -80)) << names.back();
        EXPECT_EQ(group->Gain(), 0);
    }
    EXPECT_THAT(names, testing::ElementsAre("BGM", "SE", "SE3D", "Other", "ScreenShot"));
}

TEST_F(GameSoundsTest, PlayFromScenes) {
    Ref<SceneObject> pattern = SceneFile::ReadTemplate(ReadYaml(R"(
Speaker:
    +AudioSource: {clip: BGM/b_home, mixerGroup: GlobalAudioMixer@BGM, isLooping: true, playsOnStart: true}
)",
                                                                "scene"));
    AudioSource& source = Instantiate(pattern)->GetComponent<AudioSource>();
    EXPECT_EQ(source.MixerGroup(),
              Assets::TryLoad<AudioMixer>("GlobalAudioMixer")->FindGroups("BGM").front());
    Step(1);
    Step(1);
    EXPECT_TRUE(source.IsPlaying());
    DestroyNow(pattern);
}

}  // namespace
}  // namespace Engine
