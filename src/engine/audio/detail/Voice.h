#pragma once

#include <atomic>
#include <memory>

#include "engine/audio/detail/FrameRing.h"
#include "engine/audio/detail/Sound.h"

namespace Engine {

class SoundStream;
struct VoiceOrder;

/// How loud a voice is: as it is, and in each ear what its two channels make together.
struct Loudness {
    float flat = 0;
    float left = 0;
    float right = 0;
    bool operator==(const Loudness&) const = default;
    Loudness operator*(float factor) const { return {flat * factor, left * factor, right * factor}; }
    Loudness operator+(Loudness b) const { return {flat + b.flat, left + b.left, right + b.right}; }
    Loudness operator-(Loudness b) const { return *this + b * -1; }
};

/// One sound that plays. Made on the main thread; from its first order on, the mixing one works on it, and
/// others only ask how far it is.
class Voice {
public:
    /// Begins at that frame of the sound. Throws when the sound's file cannot be read.
    Voice(std::shared_ptr<const Sound> sound, std::int64_t start);

    const std::shared_ptr<SoundStream>& Stream() const { return stream; }

    // From any thread.
    bool IsOver() const { return isOver.load(std::memory_order_acquire); }
    /// Seconds into the sound.
    double Position() const { return position.load(std::memory_order_relaxed); }
    /// What it has added to the mix.
    const FrameRing& Heard() const { return heard; }

    // Only where the mixing is done.
    /// Adds its next frames to the mix.
    void Mix(const VoiceOrder& order, StereoFrame* mix, int count);
    /// Goes on as if that many frames had been mixed. Only while its stream is not being fed.
    void Skip(const VoiceOrder& order, std::int64_t count);

private:
    void Follow(const VoiceOrder& order);
    void MixPiece(StereoFrame* mix, int count);
    void StartAt(std::int64_t frame);
    void Fetch(StereoFrame* frames, int count);
    void SettlePosition();

    std::shared_ptr<const Sound> sound;
    std::shared_ptr<SoundStream> stream;  // Null for a sound in memory.
    std::atomic<bool> isOver = false;
    std::atomic<double> position = 0;
    FrameRing heard{12};

    // It stands between around[1] and around[2], by the fraction. That and the step count in 2^-32 frames.
    StereoFrame around[4];
    std::uint64_t fraction = 0;
    std::uint64_t step = 0;
    std::int64_t next = 0;  // The frame that follows around[3].
    bool isLooping = false;

    Loudness now;
    Loudness aim;
    int framesToAim = 0;
    bool isHeld = true;  // Paused or ending; before its first order, too.
};

/// How a voice is to be heard until the next order.
struct VoiceOrder {
    enum class Kind : char { Play, Pause, End };

    std::shared_ptr<Voice> voice;
    Loudness loudness = {};
    float pitch = 1;
    bool isLooping = false;
    Kind kind = Kind::Play;
};

}  // namespace Engine
