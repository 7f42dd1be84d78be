#pragma once

#include "engine/audio/detail/FrameRing.h"
#include "engine/base/Function.h"

namespace Engine {

/// The machine's sound device.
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
    /// While paused it asks for nothing.
    void SetPaused(bool paused);
    /// Pulled out, or its server has ended.
    bool IsLost() const;

private:
    Mixer mix;
    unsigned id = 0;
    bool isPaused = false;
};

}  // namespace Engine
