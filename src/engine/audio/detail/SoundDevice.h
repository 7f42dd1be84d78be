#pragma once

#include <atomic>

#include "engine/audio/detail/FrameRing.h"
#include "engine/base/Function.h"

namespace Engine {

/// The machine's sound device. It begins paused. What it plays comes and goes softly, as a wave that breaks
/// off clicks.
class SoundDevice {
public:
    using Mixer = Function<void(StereoFrame* frames, int count)>;

    explicit SoundDevice(Mixer mix) : mix(std::move(mix)) {}
    ~SoundDevice() { Close(); }

    /// From now on a thread of the device asks for what to play. False when there is no device.
    bool Open();
    /// Once this returns, the device's thread asks for nothing any more.
    void Close();
    bool IsOpen() const { return id != 0; }
    /// While paused it asks for nothing, once the sound has faded away. Does not wait for that.
    void SetPaused(bool paused) { isPaused = paused; }
    /// Pulled out, or its server has ended.
    bool IsLost() const;

private:
    void Play(StereoFrame* frames, int count);

    Mixer mix;
    unsigned id = 0;
    std::atomic<bool> isPaused = true;
    std::atomic<float> loudness = 0;  // At the end of what it has asked for.
};

}  // namespace Engine
