/*
 * Advances a smooth clock once per early update, then moves the tweens and sets the four counters
 * from which the interval streams are made. The tweens come first, so subscribers to the counters
 * find them already moved in this frame.
 */
#include "zelk/app/time/TimeManager.h"

#include <algorithm>

#include "engine/base/FirstError.h"
#include "engine/base/Time.h"
#include "engine/base/Tween.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/time/detail/Intervals.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<TimeManager> TimeManager::type{"Zelk::TimeManager", Object::type, {}, {.startUp = 0}};

const Ref<TimeManager>& TimeManager::Instance() { return SingletonUtil::Require<TimeManager>(); }

// The counters begin at the engine's present values and not at 0, so the first Update brings no
// leap.
TimeManager::TimeManager()
    : scaledSeconds(Time::Now()),
      unscaledSeconds(Time::UnscaledNow()),
      frames(Time::Frame()),
      renderedFrames(Time::RenderedFrame()) {
    ApplicationUtil::OnEarlyUpdate().Subscribe(this, [this] { Update(); });
}

void TimeManager::Update() {
    double now = Clock::Current().Seconds();
    double limit = dynamicFramerateValue > 0 ? 1 / double(dynamicFramerateValue) : 0.05;
    // The first frame has no earlier moment and adds 0. With a dynamicFramerateValue of 30, a gap
    // of 0.2 seconds adds only 0.033; without a value the cap is 0.05.
    smoothUnscaledDeltaTime = std::clamp(now - lastUpdate.value_or(now), 0.0, limit);
    smoothUnscaledTime += smoothUnscaledDeltaTime;

    // Each step has its own Try, so that one that throws does not keep the later ones from
    // running.
    FirstError errors;
    errors.Try([] { Tweens::Update(Time::Delta(), SmoothUnscaledDeltaTimef()); });
    errors.Try([this] { unscaledSeconds.Set(Time::UnscaledNow()); });
    errors.Try([this] { scaledSeconds.Set(Time::Now()); });
    errors.Try([this] { frames.Set(Time::Frame()); });
    errors.Try([this] { renderedFrames.Set(Time::RenderedFrame()); });
    // What all this took is no part of the next frame's time.
    lastUpdate = Clock::Current().Seconds();
    // Comes after lastUpdate is stored; otherwise an error would leave the older moment there, and
    // the next frame would seem longer.
    errors.Rethrow();
}

Observable<double> TimeManager::OnIntervalScaledSeconds(double seconds) const {
    return Detail::Intervals(scaledSeconds, seconds);
}
Observable<double> TimeManager::OnIntervalUnscaledSeconds(double seconds) const {
    return Detail::Intervals(unscaledSeconds, seconds);
}
Observable<std::int64_t> TimeManager::OnIntervalFrames(std::int64_t count) const {
    return Detail::Intervals(frames, count);
}
Observable<std::int64_t> TimeManager::OnIntervalRenderedFrames(std::int64_t count) const {
    return Detail::Intervals(renderedFrames, count);
}

}  // namespace Zelk
