/*
 * Checks a source from its start to its end: times, loops, pauses, place and loudness, and that it
 * neither clicks, drifts nor allocates. Step lets time pass; Hear does so too and returns what was
 * mixed for each ear, at 48000 frames a second. Most sounds are sines of known length and height,
 * so the expected peaks and times can be worked out. Changes of loudness slide, so some tests let
 * a short while pass before they measure.
 */
#include "engine/audio/AudioSource.h"

#include "engine/audio/tests/AudioTest.h"
#include "engine/base/Data.h"
#include "engine/base/tests/Allocations.h"

namespace Engine {
namespace {

class AudioSourceTest : public AudioTest {};

TEST_F(AudioSourceTest, EndsWhenItsTimeIsOver) {
    struct Case {
        const char* name;
        double length, start;
        float pitch;
        int rate;
        double end;
    };
    // The end is (length - start) / pitch: (1 - .4) / 1 = .6, and 1 / .5 = 2. The sound's own rate
    // has no part in it.
    for (const Case& each :
         {Case{"plain", 1, 0, 1, 48000, 1}, Case{"from a later moment", 1, .4, 1, 48000, .6},
          Case{"faster", 1, 0, 2, 48000, .5}, Case{"slower, of another rate", 1, 0, .5f, 22050, 2},
          Case{"very short", .002, 0, 1, 44100, .002}}) {
        SCOPED_TRACE(each.name);
        Ref<AudioSource> source = MakeSource(Tone(440, each.length, 1, each.rate));
        source->SetPitch(each.pitch);
        Step(.013);
        source->Play(each.start);
        EXPECT_TRUE(source->IsPlaying());
        EXPECT_NEAR(source->PlaybackTime(), each.start, 1e-4);
        FrameLoop::Step();
        Step(each.end / 2);
        EXPECT_TRUE(source->IsPlaying());
        // This time counts within the sound, so it runs with the pitch: at pitch 2, .25 s bring it
        // to .5.
        EXPECT_NEAR(source->PlaybackTime(), each.start + each.end / 2 * each.pitch, 1e-4);
        // Closes in on the end: still playing .1 ms before it and over .1 ms after it, about 5
        // frames either way.
        Step(each.end / 2 - 1e-4);
        EXPECT_TRUE(source->IsPlaying());
        Step(2e-4);
        EXPECT_FALSE(source->IsPlaying());
        EXPECT_EQ(source->PlaybackTime(), 0);
    }
}

TEST_F(AudioSourceTest, NeitherDriftsNorGrowsInTwoHours) {
    Ref<AudioSource> music = MakeSource(Tone(440, 1.7));
    music->SetLooping(true);
    music->Play();
    Ref<AudioSource> effect = MakeSource(Tone(440, .1));
    FrameLoop::Step();
    double begun = clock.Seconds();
    std::size_t inUse = 0;
    for (int i = 0; clock.Seconds() < begun + 7200; i++) {
        // Mostly short frames, now and then one that took very long.
        Step(i % 50 == 0 ? 60 : i % 7 * .01);
        if (i % 3 == 0) effect->Play();
        // By now some 20 minutes have passed and buffers have grown to their size. About 1600
        // effects follow, so even 100 bytes kept for each would break the limit below.
        if (i == 1000) inUse = Allocations::InUse();
    }
    // Small errors add up: one frame lost in each of some 4200 rounds of 1.7 s would make almost
    // .09 s.
    EXPECT_NEAR(music->PlaybackTime(), std::fmod(clock.Seconds() - begun, 1.7), 1e-3);
    EXPECT_LT(Allocations::InUse(), inUse + 100000);
}

/// Neither the frame nor the mixing, which has no time to wait for memory.
TEST_F(AudioSourceTest, AllocatesNothingWhilePlaying) {
    Allocations allocations;
    SceneObject::Create("Ears")->AddComponent<AudioListener>();
    std::vector<Ref<AudioSource>> sources;
    for (int i = 0; i < 8; i++) {
        sources.push_back(MakeSource(Tone(440, .5, .1f, i % 2 ? 44100 : 48000)));
        sources.back()->SetLooping(true);
        sources.back()->SetSpatialBlend(1);
        sources.back()->Play();
    }
    for (int i = 0; i < 200; i++) {
        // The first 100 rounds may allocate while buffers grow; the count begins anew after them.
        if (i == 100) allocations = {};
        for (const Ref<AudioSource>& source : sources) {
            // Place and pitch change in every round, so that new values have to reach the mixing
            // each time.
            source->GetTransform()->SetPosition({float(i), 0, 0});
            source->SetPitch(1 + float(i) * .01f);
        }
        Step(1 / 60.);
    }
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(AudioSourceTest, NeverClicks) {
    struct Case {
        const char* name;
        Function<void(AudioSource&)> change;
        bool isHeardAfter;
    };
    Ref<AudioClip> clip = Tone(100, 1.0025, .8f);  // Ends at its loudest.
    AudioMixer& mixer = *AudioMixer::FromData(ReadYaml("Music: {exposes: Volume}", "mixer"));
    Ref<AudioMixerGroup> group = mixer.FindGroups("Music").front();
    for (const Case& each : {
             Case{"nothing", [](AudioSource&) {}, true},
             Case{"stop", [](AudioSource& source) { source.Stop(); }, false},
             Case{"pause", [](AudioSource& source) { source.Pause(); }, false},
             Case{"silence", [](AudioSource& source) { source.SetVolume(0); }, false},
             Case{"half", [](AudioSource& source) { source.SetVolume(.5f); }, true},
             Case{"group", [&](AudioSource&) { mixer.SetVolume("Volume", -80); }, false},
             Case{"again", [](AudioSource& source) { source.Play(.3325); }, true},
             Case{"jump", [](AudioSource& source) { source.SetPlaybackTime(.3325); }, true},
             Case{"other pitch", [](AudioSource& source) { source.SetPitch(1.5f); }, true},
             Case{"disabled", [](AudioSource& source) { source.SetEnabled(false); }, false},
             Case{"no clip", [](AudioSource& source) { source.SetClip(nullptr); }, false},
         }) {
        SCOPED_TRACE(each.name);
        // The cases share the mixer, and one of them turns it down.
        mixer.ClearVolume("Volume");
        Ref<AudioSource> source = MakeSource(clip);
        source->SetMixerGroup(group);
        // A quarter wave in, so it begins at its loudest. After .3 s it is there again, at 30.25
        // waves, and each change strikes at a peak. The jumps to .3325 land on a peak as well.
        source->Play(.0025);
        Ears before = Hear(.3);
        EXPECT_NEAR(Peak(before.left), .8f, .01f);
        each.change(*source);
        Ears after = Hear(.1);
        Ears rest = Hear(1);
        // The fade-out falls into the .1 s before. Only the first .1 s of the rest is looked at,
        // as the sound ends by itself later on.
        EXPECT_EQ(Peak({rest.left.begin(), rest.left.begin() + 4800}) > .1f, each.isHeardAfter);

        std::vector<float> all{0};
        for (const Ears* ears : {&before, &after, &rest})
            all.insert(all.end(), ears->left.begin(), ears->left.end());
        // A fade of .8 over 48 frames adds about .017 a frame to the tone's own movement, and the
        // sum stays below the limit.
        float jump = 0;
        for (std::size_t i = 1; i < all.size(); i++) jump = std::max(jump, std::abs(all[i] - all[i - 1]));
        // The tone itself moves by .01 a sample.
        EXPECT_LT(jump, .03f);
        DestroyNow(source->GetSceneObject());
    }
}

TEST_F(AudioSourceTest, IsHeardFromWhereItStands) {
    struct Case {
        const char* name;
        Vector3 place;
        float listenerTurn;
        float blend;
        float left, right;
    };
    Ref<AudioListener> listener = SceneObject::Create("Ears")->AddComponent<AudioListener>();
    // Away from the origin, so that only places counted from the ears give the right numbers.
    listener->GetTransform()->SetPosition({100, 0, 0});
    // Nearly all in one ear is .22 and 1.4 of what it is in the middle.
    for (const Case& each :
         {Case{"in front, near", {100, 0, 5}, 0, 1, .5f, .5f},
          Case{"half way to silence", {100, 0, 30}, 0, 1, .25f, .25f},
          Case{"too far", {100, 0, -51}, 0, 1, 0, 0}, Case{"to the right", {105, 0, 0}, 0, 1, .11f, .7f},
          Case{"to the right of one who looks at it", {105, 0, 0}, 90, 1, .5f, .5f},
          Case{"to the left of one who looks back", {105, 0, 0}, 180, 1, .7f, .11f},
          Case{"flat", {105, 0, 1000}, 0, 0, .5f, .5f},
          Case{"half flat", {105, 0, 1000}, 0, .5f, .25f, .25f}}) {
        SCOPED_TRACE(each.name);
        listener->GetTransform()->SetRotation(Quaternion::Euler({0, each.listenerTurn, 0}));
        Ref<AudioSource> source = MakeSource(Tone(1000, .3, .5f));
        source->GetTransform()->SetPosition(each.place);
        source->SetSpatialBlend(each.blend);
        // Full up to 10 and silent from 50, so half is left at 30: .5 * .5 = .25. To the right at
        // 5, it is .5 * 1.4 = .7 and .5 * .22 = .11.
        source->SetRollOff(10, 50);
        source->Play();
        Ears ears = Hear(.2);
        EXPECT_NEAR(Peak(ears.left), each.left, .01f);
        EXPECT_NEAR(Peak(ears.right), each.right, .01f);
        DestroyNow(source->GetSceneObject());
        // Lets the old voice fade out, or it would be heard in the next case.
        Hear(.1);
    }

    // Without a listener, only what comes from no place is heard.
    listener->SetEnabled(false);
    Ref<AudioSource> source = MakeSource(Tone(1000, 1, .5f));
    source->GetTransform()->SetPosition({100, 0, 0});
    source->SetSpatialBlend(1);
    source->Play();
    EXPECT_EQ(Peak(Hear(.2).left), 0);
    EXPECT_TRUE(source->IsPlaying());
    source->SetSpatialBlend(0);
    EXPECT_NEAR(Peak(Hear(.2).left), .5f, .01f);
}

TEST_F(AudioSourceTest, LoopsWithoutASeam) {
    Ref<AudioSource> source = MakeSource(Tone(100, .05, .8f, 44100));
    source->SetLooping(true);
    source->Play();
    Ears ears = Hear(1);
    // One round holds 5 whole waves, so a single sine fits across the seams. The sound has another
    // rate than the mix, so the curve between frames has to cross them too.
    for (int i = 4800; i < 48000; i++)
        ASSERT_NEAR(ears.left[i], .8f * std::sin(2 * std::numbers::pi * 100 * i / 48000), .001f) << i;
    // The present round is played to its end.
    source->SetLooping(false);
    // 1 s is 20 whole rounds, so .04 s more are within the present one and .06 s are past its end.
    Step(.04);
    EXPECT_TRUE(source->IsPlaying());
    Step(.02);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioSourceTest, PlaysOnceOnTop) {
    Ref<AudioSource> source = MakeSource(nullptr);
    source->Play();
    EXPECT_FALSE(source->IsPlaying());
    // Has no effect on what is played once: both sounds still end after .1 s.
    source->SetLooping(true);
    source->PlayOnce(Tone(1000, .1), .25f);
    source->PlayOnce(Tone(1000, .1), .5f);
    // Both tones start together and in phase, so their peaks add up: .25 + .5.
    EXPECT_NEAR(Peak(Hear(.05).left), .75f, .01f);
    EXPECT_TRUE(source->IsPlaying());
    EXPECT_EQ(Peak(Hear(.06).left) > 0, true);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(AudioSourceTest, GoesOnAfterAPauseWhereItWas) {
    Ref<AudioSource> source = MakeSource(Tone(100, 1));
    source->Play();
    Hear(.3);
    source->Pause();
    EXPECT_FALSE(source->IsPlaying());
    Hear(5);
    // The fade-out still moves it on by 240 frames, 5 ms, which the tolerance allows for.
    EXPECT_NEAR(source->PlaybackTime(), .3, .01);
    source->Resume();
    EXPECT_TRUE(source->IsPlaying());
    // Brings it to about .955 of 1 s, so that the .06 s after it pass the end.
    Hear(.65);
    EXPECT_TRUE(source->IsPlaying());
    Hear(.06);
    EXPECT_FALSE(source->IsPlaying());
}

}  // namespace
}  // namespace Engine
