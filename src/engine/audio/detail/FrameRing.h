#pragma once

#include <atomic>
#include <bit>
#include <cstdint>
#include <memory>

namespace Engine {

/// One moment of sound.
struct StereoFrame {
    float left = 0;
    float right = 0;
};

/// The last frames that passed by, counted from 0. One thread writes, others look at what is not yet written
/// over; no thread ever waits.
class FrameRing {
public:
    explicit FrameRing(int sizeAsPowerOfTwo)
        : mask((1 << sizeAsPowerOfTwo) - 1), frames(new std::atomic<std::uint64_t>[mask + 1] {}) {}

    int Size() const { return mask + 1; }
    std::int64_t Written() const { return written.load(std::memory_order_acquire); }

    void Write(const StereoFrame* from, int count) {
        std::int64_t at = written.load(std::memory_order_relaxed);
        for (int i = 0; i < count; i++)
            frames[(at + i) & mask].store(std::bit_cast<std::uint64_t>(from[i]), std::memory_order_relaxed);
        written.store(at + count, std::memory_order_release);
    }
    /// Counts frames that will not be read.
    void Skip(std::int64_t count) { written.fetch_add(count, std::memory_order_release); }

    StereoFrame operator[](std::int64_t index) const {
        return std::bit_cast<StereoFrame>(frames[index & mask].load(std::memory_order_relaxed));
    }

private:
    int mask;
    std::atomic<std::int64_t> written = 0;
    std::unique_ptr<std::atomic<std::uint64_t>[]> frames;
};

}  // namespace Engine
