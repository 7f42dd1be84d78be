/*
 * Plays computed sounds through the mixer and checks which frames the detector calls beats. Play
 * turns a function of time into a clip in the BGM group, and Listen steps the clock and the
 * detector together and collects the times. The first tests use a detector alone, for clicks,
 * kinds of drums, a lasting tone and faint noise. The last one goes through the manager and counts
 * pulses, both from music and from its own tempo.
 */
#include "zelk/app/sound/BeatDetector.h"

#include <numbers>

#include "engine/assets/Assets.h"
#include "engine/audio/AudioClip.h"
#include "engine/device/RecordingDevice.h"
#include "engine/graphics/Graphics.h"
#include "zelk/app/sound/AudioVolumeManager.h"
#include "zelk/app/sound/BeatDetectorManager.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::Each;

/// With the game's own mixer, in frames of 1/64 of a second.
class BeatDetectorTest : public FrameFixture {
protected:
    BeatDetectorTest() {
        Device::Replace(&device);
        Assets::SetFolders({Assets::FolderOfProgram()});
    }
    // The order matters: the managers let go of their sounds first, and the steps need the device,
    // which stays in use until the last line.
    ~BeatDetectorTest() override {
        SingletonUtil::FinishAll();
        FrameLoop::Shutdown();
        Step(20);  // What was stopped fades away.
        Assets::SetFolders({});
        Device::Replace(nullptr);
    }

    using Sound = std::function<double(double second)>;
    // All samples are computed before this returns, so the function may hold references to the
    // caller's locals. The BGM group makes the sound follow the volume that a test sets.
    static Ref<AudioSource> Play(double seconds, const Sound& sound) {
        std::vector<float> samples(std::size_t(seconds * AudioOutput::rate));
        for (std::size_t i = 0; i < samples.size(); i++)
            samples[i] = float(sound(double(i) / AudioOutput::rate));
        Ref<AudioSource> source = SceneObject::Create("Music")->AddComponent<AudioSource>();
        source->SetClip(AudioClip::FromSamples("music", samples));
        source->SetMixerGroup(AudioVolumeManager::Instance()->GetAudioMixerGroup("BGM"));
        source->Play();
        return source;
    }
    static double Noise() { return double(std::rand()) / RAND_MAX * 2 - 1; }
    static double Tone(double frequency, double second) {
        return std::sin(2 * std::numbers::pi * frequency * second);
    }

    /// When a beat of the kind was heard, in seconds.
    std::vector<double> Listen(BeatDetector& detector, double seconds, BeatType kind) {
        std::vector<double> beats;
        double start = clock.Seconds();
        // The detector gets exactly one update for each frame. A beat that is reported in two
        // frames in a row is listed twice, so callers have to merge or allow for that.
        while (clock.Seconds() - start < seconds) {
            Step();
            detector.Update();
            if (Contains(detector.DetectedBeat(), kind)) beats.push_back(clock.Seconds() - start);
        }
        return beats;
    }

    static constexpr BeatType any = BeatType::Kick | BeatType::Snare | BeatType::Hithat | BeatType::Energy;
    RecordingDevice device;
};

TEST_F(BeatDetectorTest, FindsEachClickAndNothingBetween) {
    constexpr double between = 0.6;  // 100 a minute.
    struct Case {
        const char* name;
        double length;
        Sound click;
        float volume;
    };
    const Case cases[] = {
        {"knock", 0.005, [](double) { return 0.6 * Noise(); }, 1},
        {"the same for a player who likes it quiet", 0.005, [](double) { return 0.6 * Noise(); }, 0.4f},
        {"metronome", 0.03, [](double t) { return 0.5 * (Tone(1000, t) + (t < 0.003 ? Noise() : 0)); }, 0.8f},
    };
    BeatDetector detector;
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        AudioVolumeManager::Instance()->SetVolume0To1("BGM", each.volume);
        Ref<AudioSource> source = Play(12, [&](double second) {
            // The shift by 0.3 puts the first click at 0.3 seconds and the last at 0.3 + 19 * 0.6
            // = 11.7, which makes 20 within the 11.9 seconds of listening.
            double passed = std::fmod(second + 0.3, between);
            return passed < each.length ? each.click(passed) : 0;
        });
        // One detector serves all cases, so the tempo of the case before must be forgotten.
        detector.InitDetector();
        EXPECT_EQ(detector.BPM(), -1);
        std::vector<double> beats = Listen(detector, 11.9, any);
        std::vector<double> clicks;
        for (double beat : beats) {
            // The time since the latest click. A beat at 0.93 is 0.03 late, as the click came at
            // 0.9; one that is found between clicks gives a large number and fails.
            double late = std::fmod(beat + 0.3, between);
            EXPECT_LT(late, 0.05 + each.length) << "at " << beat;
            // Reports less than 0.3 seconds after the last counted one belong to the same click.
            if (clicks.empty() || beat - clicks.back() > between / 2) clicks.push_back(beat);
        }
        EXPECT_EQ(clicks.size(), 20u);
        EXPECT_NEAR(detector.BPM(), 100, 3);

        // The next case starts only when this sound has faded, or its end would mix with the new
        // clicks.
        source->Stop();
        Step(20);
    }
}

TEST_F(BeatDetectorTest, KnowsKindsOfBeats) {
    struct Case {
        const char* name;
        Sound sound;
        BeatType kind;
        BeatType other;
    };
    auto fade = [](double second) { return std::exp(-second * 30); };
    const Case cases[] = {
        {"bass drum", [&](double t) { return fade(t) * Tone(60, t); }, BeatType::Kick, BeatType::Hithat},
        {"cymbal", [&](double t) { return fade(t) * 0.3 * (Tone(7100, t) + Tone(8900, t) + Tone(10700, t)); },
         BeatType::Hithat, BeatType::Kick},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        // Silence for half a second, then a hit at 0.5, 1.0 and so on up to 3.5: seven in all.
        Ref<AudioSource> source =
            Play(4, [&](double t) { return t < 0.5 ? 0 : each.sound(std::fmod(t, 0.5)); });
        BeatDetector detector;
        detector.SetAudioSource(source);
        int found = 0;
        for (int frame = 0; frame < 4 * 64; frame++) {
            Step();
            detector.Update();
            found += Contains(detector.DetectedBeat(), each.kind);
            EXPECT_FALSE(Contains(detector.DetectedBeat(), each.other));
        }
        // Seven hits, each reported in one frame or two on average, give 7 to 14.
        EXPECT_GE(found, 7);
        EXPECT_LE(found, 14);
    }
}

TEST_F(BeatDetectorTest, ASoundThatGoesOnBeatsOnce) {
    Play(6, [](double t) { return t < 1 ? 0 : 0.5 * Tone(100, t); });
    BeatDetector detector;
    // Energy is left out here; the other three kinds together may report the start of the tone at
    // 1 second, and nothing while it lasts.
    std::vector<double> beats = Listen(detector, 3, BeatType::Kick | BeatType::Snare | BeatType::Hithat);
    ASSERT_EQ(beats.size(), 1u);
    EXPECT_NEAR(beats[0], 1.03, 0.03);
    EXPECT_GT(detector.SpectrumLevels()[1], 0.4);
    EXPECT_LT(detector.SpectrumLevels()[5], 0.01);

    // With the group at the mixer's lower limit the detector has nothing to hear, and Update says
    // so at once, without another step.
    AudioVolumeManager::Instance()->VolumeDecibel("BGM")->Set(-80);
    EXPECT_FALSE(detector.Update());
}

TEST_F(BeatDetectorTest, FaintSoundsBesideQuietMusicAreNoBeats) {
    AudioVolumeManager::Instance()->SetVolume0To1("BGM", 0.1f);
    Ref<AudioSource> steps =
        Play(4, [](double t) { return std::fmod(t, 0.5) < 0.005 ? 0.0007 * Noise() : 0; });
    // Taken out of the BGM group, so the low music volume does not make these sounds quieter. They
    // reach the detector at their own 0.0007 and must not pass for quiet music.
    steps->SetMixerGroup(nullptr);
    BeatDetector detector;
    EXPECT_THAT(Listen(detector, 3.9, any), testing::IsEmpty());
}

TEST_F(BeatDetectorTest, TheManagerTurnsBeatsIntoPulses) {
    static const PropertyId beat("_Zelk_Beat"), levels("_Zelk_SpectrumLevels");
    Ref<BeatDetectorManager> manager = BeatDetectorManager::Instance();
    auto pulses = [&](double seconds) {
        int count = 0;
        for (double end = clock.Seconds() + seconds; clock.Seconds() < end;) {
            // A pulse falls from frame to frame, so a rise means that a new one began. Each must
            // have dropped before the next: at 240 a minute they are 0.25 seconds apart and last
            // at most 0.2.
            float before = manager->BeatValue().kick;
            Step();
            EXPECT_EQ(Graphics::Globals().GetVector(beat).x, manager->BeatValue().kick);
            count += manager->BeatValue().kick > before;
        }
        return count;
    };
    EXPECT_EQ(pulses(2), 0);
    EXPECT_FALSE(manager->BeatValue().enable);
    // 135 a minute is 2.25 a second, or 9 in four seconds. The two seconds before were the wait
    // without a beat.
    EXPECT_NEAR(pulses(4), 9, 1) << "its own, 135 a minute";
    manager->SetVirtualBPM(60);
    // Its priority is below that of the default tempo, so the highest request stays the same and
    // the 60 set by hand remains: 4 pulses in four seconds.
    auto lower = manager->RegisterBPM({.priority = -200'000, .bpm = 90}, true);
    EXPECT_NEAR(pulses(4), 4, 1) << "another tempo is still the highest";
    // Now the highest request changes, which replaces the 60 by 240 a minute: 16 pulses.
    auto wish = manager->RegisterBPM({.priority = 0, .bpm = 240}, true);
    EXPECT_NEAR(pulses(4), 16, 1);
    lower->Dispose();
    wish->Dispose();

    // Four beats in each second, which keep its own away.
    Play(20, [](double t) { return std::exp(-std::fmod(t, 0.25) * 40) * Tone(60, t); });
    auto listening = manager->Register(true);
    pulses(1);
    EXPECT_TRUE(manager->IsDetecting());
    EXPECT_EQ(manager->VirtualBPM(), -1);
    EXPECT_NEAR(pulses(4), 16, 1);
    EXPECT_GT(Graphics::Globals().TryFind(levels)->list[0], 0);

    AudioVolumeManager::Instance()->VolumeDecibel("BGM")->Set(-80);
    // The globals are cleared as soon as the volume changes, before any step, so shaders do not
    // keep the last levels.
    EXPECT_THAT(Graphics::Globals().TryFind(levels)->list, Each(0));
    EXPECT_EQ(Graphics::Globals().GetVector(beat), Vector4());
    // Nine pulses in four seconds leave no room for a wait of two, so its own beats begin at once
    // after muting. They come at 135, as the 60 from before is gone.
    EXPECT_NEAR(pulses(4), 9, 1);
    EXPECT_FALSE(manager->IsDetecting());
}

}  // namespace
}  // namespace Zelk
