#include "engine/audio/detail/Mixdown.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/AudioOutput.h"

namespace Engine {

void Mixdown::Publish(std::vector<VoiceOrder>& orders) {
    std::lock_guard lock(mutex);
    published.swap(orders);
    isNew = true;
}

void Mixdown::TakeOrders() {
    // When the main thread is just at it, the next time will do.
    std::unique_lock lock(mutex, std::try_to_lock);
    if (lock && std::exchange(isNew, false)) present.swap(published);
}

void Mixdown::Mix(StereoFrame* frames, int count) {
    while (count > 0) {
        int part = std::min(count, 256);
        TakeOrders();
        std::fill_n(frames, part, StereoFrame{});
        for (const VoiceOrder& order : present) order.voice->Mix(order, frames, part);
        Limit(frames, part);
        heard.Write(frames, part);
        frames += part;
        count -= part;
    }
}

/// Turns everything down for a moment when it is too loud together, and comes back within a second.
void Mixdown::Limit(StereoFrame* frames, int count) {
    float peak = 1;
    for (int i = 0; i < count; i++)
        peak = std::max({peak, std::abs(frames[i].left), std::abs(frames[i].right)});
    float next = std::min({1 / peak, limit + float(count) / AudioOutput::rate, 1.f});
    if (limit < 1 || next < 1) {
        for (int i = 0; i < count; i++) {
            float factor = limit + (next - limit) * float(i + 1) / float(count);
            frames[i] = {std::clamp(frames[i].left * factor, -1.f, 1.f),
                         std::clamp(frames[i].right * factor, -1.f, 1.f)};
        }
    }
    limit = next;
}

void Mixdown::Skip(std::int64_t count) {
    TakeOrders();
    for (const VoiceOrder& order : present) order.voice->Skip(order, count);
    heard.Skip(count);
    limit = 1;
}

}  // namespace Engine
