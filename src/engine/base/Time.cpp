/*
 * Keeps the engine's frame time, which BeginFrame samples from an exchangeable clock, and supplies
 * the machine's clock as the default. The getters return what the last BeginFrame stored, so those
 * values agree within a frame, while RealSinceStart asks the clock anew. Sums are kept in double,
 * and the steps are narrowed to float only on the way out.
 */
#include "engine/base/Time.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <limits>
#include <thread>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

class MachineClock final : public Clock {
public:
    double Seconds() override { return std::min(OfMachine(), stop.load()) - stood; }
    std::int64_t UtcTicks() override {
        constexpr std::int64_t ticksUntil1970 = 621355968000000000;
        using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
        auto since1970 = std::chrono::system_clock::now().time_since_epoch();
        return ticksUntil1970 + std::chrono::duration_cast<Ticks>(since1970).count();
    }
    void Sleep(double seconds) override {
        if (seconds > 0) std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
    }

    void SetStopped(bool isStopped) {
        // A repeated call must change nothing: stopping twice would move the frozen moment, and
        // resuming twice would subtract infinity from the machine's time.
        if (isStopped == (stop != never)) return;
        // Stopped at 100 and resumed at 130, stood grows by 30, so Seconds goes on from 100.
        if (!isStopped) stood = stood + OfMachine() - stop;
        stop = isStopped ? OfMachine() : never;
    }

private:
    static double OfMachine() {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    }

    static constexpr double never = std::numeric_limits<double>::infinity();
    // Other threads read it, too.
    std::atomic<double> stop = never;
    std::atomic<double> stood = 0;
};

MachineClock machineClock;
Clock* clock = &machineClock;

constexpr double longestFrame = 1.0 / 3;

// Building one reads the current clock, so Restart gets a fresh start along with scale 1 and
// zeroed counters.
struct Sampled {
    double start = clock->Seconds();
    double real = start;
    double now = 0;
    double unscaledNow = 0;
    double delta = 0;
    double unscaledDelta = 0;
    double sceneLoad = 0;
    float scale = 1;
    float fixedStep = 0.02f;
    std::int64_t frame = 0;
    std::int64_t renderedFrame = 0;
};
Sampled time;

}  // namespace

Clock& Clock::Current() { return *clock; }

void Clock::Replace(Clock* replacement) {
    clock = replacement ? replacement : &machineClock;
    // Two clocks may count from different moments, so the next delta must not span both. The game
    // time reached so far is kept.
    time.start = time.real = clock->Seconds();
}

void Clock::SetStopped(bool isStopped) { machineClock.SetStopped(isStopped); }

double Time::Now() { return time.now; }
float Time::Delta() { return float(time.delta); }
double Time::UnscaledNow() { return time.unscaledNow; }
float Time::UnscaledDelta() { return float(time.unscaledDelta); }
double Time::RealSinceStart() { return clock->Seconds() - time.start; }
// A dialog of the first moment stops the game, but not what waits for the end of that moment.
double Time::SinceSceneLoad() { return time.unscaledNow - time.sceneLoad; }
float Time::Scale() { return time.scale; }
float Time::FixedStep() { return time.fixedStep; }
std::int64_t Time::Frame() { return time.frame; }
std::int64_t Time::RenderedFrame() { return time.renderedFrame; }

void Time::SetScale(float scale) {
    // Written as a negation so that NaN is refused, too. A scale of 0 is valid and halts Now.
    if (!(scale >= 0)) throw ArgumentOutOfRangeError("Time::SetScale: the scale must not be negative.");
    time.scale = scale;
}

void Time::SetFixedStep(float seconds) {
    if (!(seconds > 0)) throw ArgumentOutOfRangeError("Time::SetFixedStep: the step must be longer than 0.");
    time.fixedStep = seconds;
}

void Time::BeginFrame() {
    double real = clock->Seconds();
    time.unscaledDelta = std::clamp(real - time.real, 0.0, longestFrame);
    time.delta = time.unscaledDelta * time.scale;
    // The unclamped reading is kept, so time cut off is never caught up. After a hitch of 2 s at
    // scale 0.5, UnscaledNow gains 1/3 s and Now 1/6 s.
    time.real = real;
    time.unscaledNow += time.unscaledDelta;
    time.now += time.delta;
    time.frame++;
}

void Time::MarkRendered() { time.renderedFrame++; }
void Time::MarkSceneLoad() { time.sceneLoad = time.unscaledNow; }
void Time::Restart() { time = Sampled(); }

}  // namespace Engine
