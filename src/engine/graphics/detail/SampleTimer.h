#pragma once

#include <chrono>
#include <vector>

#include "engine/graphics/GraphicsDevice.h"

namespace Engine::Detail {

/// Takes the times of named parts of a frame.
class SampleTimer {
public:
    static SampleTimer& Get();

    void Begin(PropertyId id);
    /// Ends the one that began last; does nothing when none is open.
    void End();
    void EndFrame();
    const std::vector<TimedSample>& LastFrame() const { return last; }
    void Reset();
    /// The marks of the graphics side are gone with its device.
    void ForgetMarks();

private:
    using Clock = std::chrono::steady_clock;
    struct Open {
        std::size_t place;
        Clock::time_point begin;
        unsigned mark;
    };
    struct Pending {
        PropertyId id;
        unsigned begin;
        unsigned end;
    };
    struct Known {
        PropertyId id;
        double milliseconds;
    };

    std::vector<TimedSample> now;
    std::vector<TimedSample> last;
    std::vector<Open> open;
    std::vector<Pending> pending;
    std::vector<Known> known;  // The latest news from the graphics side.
};

}  // namespace Engine::Detail
