#pragma once

#include <cstdint>

namespace Engine {

/// Where all time comes from. Tests and runs without a window put one of their own in its place.
class Clock {
public:
    virtual ~Clock() = default;
    /// Seconds since some moment in the past, never running backwards.
    virtual double Seconds() = 0;
    /// World time in steps of 100 ns since the beginning of the year 1.
    virtual std::int64_t UtcTicks() = 0;
    virtual void Sleep(double seconds) = 0;

    static Clock& Current();
    /// Null brings back the machine's clock. The caller keeps a clock of its own alive. Time::RealSinceStart
    /// begins anew.
    static void Replace(Clock* clock);

    /// Whether the machine's clock stands still, as nobody plays. The time of the world goes on.
    static void SetStopped(bool isStopped);
};

/// A clock that only moves when told to, or when the program sleeps.
class ManualClock final : public Clock {
public:
    double Seconds() override { return seconds; }
    std::int64_t UtcTicks() override { return startTicks + std::int64_t(seconds * 1e7); }
    void Sleep(double length) override { seconds += length; }
    void Advance(double length) { seconds += length; }

    /// The first of January 2024.
    std::int64_t startTicks = 638396640000000000;

private:
    double seconds = 0;
};

/// The time of the present frame, in seconds. Everything but RealSinceStart stands still within a frame.
class Time {
public:
    /// Game time: slowed, stopped or sped up by the scale.
    static double Now();
    static float Delta();
    static double UnscaledNow();
    static float UnscaledDelta();
    /// Also advances within a frame.
    static double RealSinceStart();
    /// Exactly 0 during the whole frame in which a scene replaced the others.
    static double SinceSceneLoad();

    static float Scale();
    static void SetScale(float scale);
    static float FixedStep();
    static void SetFixedStep(float seconds);

    static std::int64_t Frame();
    static std::int64_t RenderedFrame();

private:
    friend class FrameLoop;
    friend class Scenes;
    /// Samples the clock. A frame never counts as longer than a third of a second.
    static void BeginFrame();
    static void MarkRendered();
    static void MarkSceneLoad();
    static void Restart();
};

}  // namespace Engine
