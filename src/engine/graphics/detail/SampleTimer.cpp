#include "engine/graphics/detail/SampleTimer.h"

#include "engine/graphics/detail/GlDevice.h"

namespace Engine::Detail {

SampleTimer& SampleTimer::Get() {
    static SampleTimer timer;
    return timer;
}

void SampleTimer::Begin(PropertyId id) {
    auto* device = GlDevice::TryGet();
    open.push_back({now.size(), Clock::now(), device ? device->MarkTime() : 0});
    now.push_back({id});
}

void SampleTimer::End() {
    if (open.empty()) return;
    Open ended = open.back();
    open.pop_back();
    TimedSample& sample = now[ended.place];
    sample.milliseconds = std::chrono::duration<double, std::milli>(Clock::now() - ended.begin).count();
    if (ended.mark) pending.push_back({sample.id, ended.mark, GlDevice::TryGet()->MarkTime()});
}

void SampleTimer::EndFrame() {
    while (!open.empty()) End();
    std::erase_if(pending, [&](const Pending& marks) {
        double milliseconds = 0;
        if (!GlDevice::TryGet()->TryReadTime(marks.begin, marks.end, milliseconds)) return false;
        auto entry = std::find_if(known.begin(), known.end(),
                                  [&](const Known& other) { return other.id == marks.id; });
        if (entry == known.end()) entry = known.insert(entry, {marks.id, 0});
        entry->milliseconds = milliseconds;
        return true;
    });
    for (TimedSample& sample : now)
        for (const Known& news : known)
            if (news.id == sample.id) sample.gpuMilliseconds = news.milliseconds;
    std::swap(last, now);
    now.clear();
}

void SampleTimer::Reset() {
    now.clear();
    last.clear();
    open.clear();
}

void SampleTimer::ForgetMarks() {
    pending.clear();
    for (Open& sample : open) sample.mark = 0;
}

}  // namespace Engine::Detail
