#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/audio/Fwd.h"
#include "engine/base/Object.h"

namespace Engine {

class FrameRing;
class SoundStream;

/// Where all sources come together. With a sound device they are mixed on its thread; without one, or when it
/// goes away, at the beginning of each frame for the time that has passed on the Clock. Sources cannot tell
/// the difference. Main thread only.
class AudioOutput {
public:
    /// Samples a second and channel, whatever the device makes of them.
    static constexpr int rate = 48000;
    /// How many values a look at the present sound has.
    static constexpr int window = 1024;

    /// False when the machine has no device now. It is opened as soon as there is one, also after one that
    /// goes away.
    static bool OpenDevice();
    static void CloseDevice();
    static bool HasDevice();

    // What is heard now, of the mix or of what one source adds to it. Channel 0 is left, 1 is right.
    /// The last samples.
    static void ReadSamples(int channel, std::span<float, window> samples,
                            const Ref<AudioSource>& source = nullptr);
    /// Amplitudes of even steps from 0 to half the rate; a tone of full volume is close to 1.
    static void ReadSpectrum(int channel, std::span<float, window> amplitudes,
                             const Ref<AudioSource>& source = nullptr);

private:
    friend class AudioSource;
    static void Feed(const std::shared_ptr<SoundStream>& stream);
    static const FrameRing* TryGetHeard(const Ref<AudioSource>& source);
};

/// Receives the mix from the moment it is made, for recordings. What is not read within two seconds is lost,
/// the oldest first.
class AudioTap {
public:
    AudioTap();
    /// Takes what has come since, left and right by turns, and answers how many samples that were.
    int Read(std::span<float> samples);

private:
    std::int64_t next;
};

}  // namespace Engine
