#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/base/Type.h"

namespace Sounds {

/// The same numbers at each start, on every machine.
class Random {
public:
    explicit Random(std::uint32_t seed) : state(seed * 2654435761u + 1) {}
    /// Between -1 and 1.
    float Next() {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return float(std::int32_t(state)) / 2147483648.f;
    }

private:
    std::uint32_t state;
};

struct Note {
    /// In seconds.
    double start = 0;
    double length = 0;
    /// In semitones.
    double pitch = 60;
    /// In decibels.
    float accent = 0;
};

/// One of the sounds that make an instrument together: tones, a plucked string, or noise. Levels are in
/// decibels, times in seconds; a sound has died away when it has fallen by 60 decibels.
struct Layer {
    static const Engine::Type<Layer> type;

    /// For each tone: how many times the note's frequency, its level, and when it has died away at 440 Hz
    /// (lower notes last longer); 0 for one that stays.
    std::vector<std::array<float, 3>> partials;
    /// When a string, plucked at 440 Hz, has died away.
    float string = 0;
    /// When the noise has died away.
    float noise = 0;

    float level = 0;
    float attack = 0.001f;
    /// From the end of the note on. Without one, the note rings on.
    float release = 0;
    /// A frequency for all notes.
    float pitch = 0;
    /// Begins so many semitones away, and is there after the second number.
    std::array<float, 2> slide{};
    /// In semitones; it sets in late, as players do it.
    float vibrato = 0;
    /// Takes away what is above or below that frequency.
    float low = 0;
    float high = 0;
};

class Instrument {
public:
    explicit Instrument(const Engine::Data& data);

    /// Adds the note, from its start on.
    void Play(const Note& note, std::uint32_t seed, std::vector<float>& samples) const;

private:
    std::vector<Layer> layers;
};

}  // namespace Sounds
