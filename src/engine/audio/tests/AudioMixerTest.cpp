/*
 * Checks that groups are found by the end of their path, that a volume set by its exposed name
 * reaches the groups below, and that errors in the file are told with their line. The fixture
 * reads one small tree for each test. Loudness is measured as the peak of a tone played through a
 * nested group.
 */
#include "engine/audio/AudioMixer.h"

#include "engine/audio/tests/AudioTest.h"
#include "engine/base/Data.h"
#include "engine/base/Errors.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class AudioMixerTest : public AudioTest {
protected:
    static std::vector<std::string> Paths(AudioMixer& mixer, std::string_view subPath) {
        std::vector<std::string> paths;
        for (const auto& group : mixer.FindGroups(subPath)) paths.push_back(group->Path());
        return paths;
    }

    Ref<AudioMixer> mixer = AudioMixer::FromData(ReadYaml(R"(
Music: {exposes: MusicVolume, volume: -6}
Effects:
    exposes: EffectsVolume
    groups:
        Steps:
        Doors: {groups: {Steps: {exposes: DoorStepsVolume}}}
StepsOutside:
)",
                                                          "mixer"));
};

TEST_F(AudioMixerTest, FindsGroupsByTheEndOfTheirPath) {
    EXPECT_THAT(Paths(*mixer, ""), ElementsAre("Music", "Effects", "Effects/Steps", "Effects/Doors",
                                               "Effects/Doors/Steps", "StepsOutside"));
    EXPECT_THAT(Paths(*mixer, "Steps"), ElementsAre("Effects/Steps", "Effects/Doors/Steps"));
    EXPECT_THAT(Paths(*mixer, "Effects/Steps"), ElementsAre("Effects/Steps"));
    EXPECT_THAT(Paths(*mixer, "Music/Steps"), ElementsAre());
    // Only whole parts of a path match, which also keeps StepsOutside out of the search for Steps.
    EXPECT_THAT(Paths(*mixer, "teps"), ElementsAre());
    Ref<AudioMixerGroup> steps = mixer->FindGroups("Doors/Steps").front();
    EXPECT_EQ(steps->Name(), "Steps");
    EXPECT_EQ(steps, mixer->FindGroups("Steps").back());
}

TEST_F(AudioMixerTest, TurnsWholeBranchesUpAndDown) {
    EXPECT_EQ(mixer->TryGetVolume("MusicVolume"), -6);
    // The group is called Music, but a volume answers only to the name it is exposed by.
    EXPECT_EQ(mixer->TryGetVolume("Music"), std::nullopt);
    EXPECT_FALSE(mixer->SetVolume("Music", 0));
    EXPECT_FALSE(mixer->SetVolume("", 0));
    EXPECT_FALSE(mixer->ClearVolume("Music"));

    Ref<AudioSource> source = MakeSource(Tone(1000, 100));
    source->SetMixerGroup(mixer->FindGroups("Doors/Steps").front());
    source->Play();
    auto hear = [&] {
        // Lets the slide to the new volume pass, which takes 960 frames or .02 s, before the peak
        // is taken.
        Hear(.05);
        return Peak(Hear(.05).left);
    };
    EXPECT_NEAR(hear(), 1, .01);
    EXPECT_TRUE(mixer->SetVolume("EffectsVolume", -20));
    EXPECT_TRUE(mixer->SetVolume("DoorStepsVolume", -6));
    // Decibels add up along the branch: -26 dB is a factor of .0501.
    EXPECT_NEAR(hear(), .05, .001);
    EXPECT_TRUE(mixer->SetVolume("EffectsVolume", -80));
    // At -80 the branch is quite silent; the plain factor would be .0001, not 0.
    EXPECT_EQ(hear(), 0);
    EXPECT_TRUE(mixer->ClearVolume("EffectsVolume"));
    // The -6 dB of the inner group are still set: a factor of .501.
    EXPECT_NEAR(hear(), .5, .01);
}

TEST_F(AudioMixerTest, SaysWhatIsWrongInItsFile) {
    for (auto [text, reason] : {std::pair{"A: {volume: loud}", "mixer:1"},
                                {"A:\n  loudness: 3", "mixer:2: a group has no 'loudness'"},
                                {"A: {exposes: V}\nB: {exposes: V}", "mixer:2: 'V' is exposed twice"},
                                {"A: 3", "mixer:1"}}) {
        try {
            AudioMixer::FromData(ReadYaml(text, "mixer"));
            ADD_FAILURE() << text;
        } catch (const FormatError& error) {
            EXPECT_THAT(error.what(), HasSubstr(reason));
        }
    }
}

}  // namespace
}  // namespace Engine
