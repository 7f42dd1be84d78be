#pragma once

#include <gmock/gmock.h>

#include <numbers>

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Time.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

/// Plays on a clock of its own and hears all of it.
class AudioTest : public testing::Test {
protected:
    struct Ears {
        std::vector<float> left;
        std::vector<float> right;
    };

    AudioTest() { Clock::Replace(&clock); }
    ~AudioTest() override {
        FrameLoop::Shutdown();
        // What was stopped fades away, and what was too loud is forgotten.
        Step(0);
        Step(10);
    }

    static Ref<AudioClip> Tone(double frequency, double seconds, float loudness = 1, int rate = 48000) {
        std::vector<float> samples(std::size_t(seconds * rate));
        for (std::size_t i = 0; i < samples.size(); i++)
            samples[i] = loudness * float(std::sin(2 * std::numbers::pi * frequency * double(i) / rate));
        return AudioClip::FromSamples("tone", samples, 1, rate);
    }

    static Ref<AudioSource> MakeSource(const Ref<AudioClip>& clip) {
        Ref<AudioSource> source = SceneObject::Create("Speaker")->AddComponent<AudioSource>();
        source->SetClip(clip);
        return source;
    }

    void Step(double seconds) {
        clock.Advance(seconds);
        FrameLoop::Step();
    }

    /// What sounds from now on, in frames of a sixtieth of a second.
    Ears Hear(double seconds) {
        AudioTap tap;
        Ears ears;
        std::vector<float> samples(96000);
        FrameLoop::Step();
        for (double end = clock.Seconds() + seconds - 1e-6; clock.Seconds() < end;) {
            Step(std::min(1 / 60., end - clock.Seconds() + 1e-6));
            for (int i = 0, count = tap.Read(samples); i < count; i += 2) {
                ears.left.push_back(samples[i]);
                ears.right.push_back(samples[i + 1]);
            }
        }
        return ears;
    }

    static float Peak(const std::vector<float>& samples) {
        float peak = 0;
        for (float sample : samples) peak = std::max(peak, std::abs(sample));
        return peak;
    }

    ManualClock clock;
};

}  // namespace Engine
