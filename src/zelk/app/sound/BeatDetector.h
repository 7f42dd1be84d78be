#pragma once

#include <array>

#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioSource.h"
#include "zelk/app/sound/AudioSpectrum.h"
#include "zelk/app/time/WeightedMovingAverage.h"
#include "zelk/core/pools/StopwatchPool.h"

namespace Zelk {

/// What is beaten in one frame of music. Flags.
enum class BeatType { None = 0, Kick = 1, Snare = 2, Hithat = 4, Energy = 8 };
constexpr BeatType operator|(BeatType a, BeatType b) { return BeatType(int(a) | int(b)); }
constexpr bool Contains(BeatType all, BeatType one) { return (int(all) & int(one)) != 0; }

/// Listens to the music and finds its beats: the moments when a band of its spectrum, or all of it together,
/// becomes much louder than it was within the last 43 looks. Looks once in a frame; how loud the player has
/// set the music makes no difference. Main thread only.
class BeatDetector {
public:
    BeatDetector() { InitDetector(); }

    /// Turned down so far that there is nothing to hear.
    static bool IsMusicSilent();

    /// Null listens to everything that sounds.
    void SetAudioSource(const Ref<AudioSource>& source) { audioSource = source; }
    /// Forgets what it has heard.
    void InitDetector();

    bool Update();
    // The same in two steps of one frame: the first takes the sound. While the music is silent it answers
    // false, and then there is no second.
    bool BeginUpdate();
    void EndUpdate();

    /// Of the last update.
    BeatType DetectedBeat() const { return detectedBeat; }
    /// Beats a minute; -1 until there were enough.
    float BPM() const { return bpm.IsEnabled() ? bpm.Value() : -1; }
    const AudioSpectrum::Values& SpectrumLevels() const { return audioSpectrum.Levels(); }

private:
    static constexpr int octaves = 9;
    static constexpr int bandCount = 3 * octaves;
    using Samples = std::array<float, AudioOutput::window>;

    /// Tells a beat from a sound that goes on.
    class Onset {
    public:
        bool Begins(bool isAbove, double now);
        double last = 0;  // Time of the last beat.

    private:
        bool wasAbove = false;
    };
    struct History {
        static constexpr int length = 43;
        std::array<float, length> values{};
        float Sum(int count) const;
    };
    struct Band {
        History history;
        Onset onset;
        bool isBeating = false;
    };

    float AverageOf(int band) const;
    void FindBeats(int band);
    int CountBeats(int first, int end) const;
    bool HasEnergyBeat();
    void MeasureTempo();

    Ref<AudioSource> audioSource;
    std::array<Samples, 2> spectra{};  // Left and right.
    std::array<Samples, 2> frames{};
    double time = 0;

    std::array<Band, bandCount> bands;
    History energies;
    History surplus;
    Onset energyOnset;
    int heardCount = 0;  // So many places of each history are filled.
    int next = 0;

    BeatType detectedBeat = BeatType::None;
    WeightedMovingAverage bpm{5};
    Stopwatch sinceHithat;
    AudioSpectrum audioSpectrum;
};

}  // namespace Zelk
