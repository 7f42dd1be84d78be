#pragma once

#include <atomic>
#include <mutex>
#include <vector>

#include "engine/audio/detail/Voice.h"

namespace Engine {

/// Mixes all voices. Once in a frame the main thread says how each of them is to be heard; that list replaces
/// the one before, so nothing piles up when the mixing is late. Lists travel back to the main thread, where
/// voices are freed: mixing neither allocates nor waits.
class Mixdown {
public:
    /// Takes the list over, and leaves an old one in its place.
    void Publish(std::vector<VoiceOrder>& orders);

    // One thread at a time.
    void Mix(StereoFrame* frames, int count);
    void Skip(std::int64_t count);

    /// The last seconds of the mix.
    const FrameRing& Heard() const { return heard; }

private:
    void TakeOrders();
    void Limit(StereoFrame* frames, int count);

    std::mutex mutex;
    std::vector<VoiceOrder> published;
    bool isNew = false;

    std::vector<VoiceOrder> present;
    float limit = 1;
    FrameRing heard{17};
};

}  // namespace Engine
