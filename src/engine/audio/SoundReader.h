#pragma once

#include <cstdint>

namespace Engine {

/// A long sound, read piece by piece while it plays. Frames are one sample for each channel.
class SoundReader {
public:
    virtual ~SoundReader() = default;

    virtual int Rate() const = 0;
    /// 1 or 2.
    virtual int Channels() const = 0;
    virtual std::int64_t Length() const = 0;

    /// Answers how many frames there were; fewer than asked for at the end, or where the sound is damaged.
    virtual int Read(float* samples, int frames) = 0;
    virtual void Seek(std::int64_t frame) = 0;
};

}  // namespace Engine
