#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/audio/SoundReader.h"
#include "engine/audio/detail/FrameRing.h"

namespace Engine {

struct Sound;

/// Decodes a long sound ahead of the voice that plays it. One thread fills, the mixing one takes.
class SoundStream {
public:
    /// The first frames are there on return. Throws when the sound cannot be read.
    SoundStream(const Sound& sound, std::int64_t start);

    /// At the end, goes on from the beginning.
    void SetLooping(bool loops) { isLooping.store(loops, std::memory_order_relaxed); }
    /// Decodes as far ahead as there is room.
    void Fill();
    /// Answers how many there were.
    int Take(StereoFrame* frames, int count);
    /// Goes on from another frame. Only while no other thread fills or takes.
    void Restart(std::int64_t frame);

private:
    static constexpr int piece = 4096;
    /// False at the end.
    bool DecodePiece();

    std::string path;
    std::unique_ptr<SoundReader> reader;
    std::int64_t next = 0;
    bool isDamaged = false;
    std::vector<float> samples;
    std::vector<StereoFrame> frames;
    std::atomic<bool> isLooping = false;
    FrameRing ring{16};
    std::atomic<std::int64_t> taken = 0;
};

/// Fills all streams that are still played: on a thread of its own, or when asked.
class StreamFeeder {
public:
    void Add(const std::shared_ptr<SoundStream>& stream);
    void Feed();
    void StartThread();
    void StopThread() { thread = {}; }

private:
    std::mutex mutex;
    std::vector<std::weak_ptr<SoundStream>> streams;
    std::vector<std::shared_ptr<SoundStream>> fed;  // Only while feeding.
    std::jthread thread;
};

}  // namespace Engine
