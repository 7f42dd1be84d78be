#pragma once

#include <algorithm>

#include "engine/base/Time.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/core/numbers/FloatCalculator.h"

namespace Zelk::StepByStepObsExt {

/// A stream that glides to each new value of another one: in `lerpTime` seconds of real time, with a value
/// for each drawn frame until it is there. The next value starts a new glide from where it is. All
/// subscribers watch the same glide.
///
///     StepByStep(score, 0.5).Subscribe(this, [this](float shown) { slider->SetValue(shown); });
template <class T, ICalculatable<T> Calculator>
Observable<T> StepByStep(Observable<T> self, double lerpTime, T startValue) {
    struct Glide {
        double startTime;
        T from, now, to, told;
    };
    auto glide =
        std::make_shared<Glide>(Time::RealSinceStart(), startValue, startValue, startValue, startValue);
    auto begin = [glide](const T& target) {
        *glide = {Time::RealSinceStart(), glide->now, glide->now, target, glide->told};
        return glide->now;
    };
    auto move = [glide, lerpTime](std::int64_t) {
        double passed = Time::RealSinceStart() - glide->startTime;
        double t = passed < lerpTime ? std::max(passed / lerpTime, 0.0) : 1;
        return glide->now = Calculator::Lerp(glide->from, glide->to, t);
    };
    auto isNews = [glide](const T& value) { return !Calculator::Eq(value, glide->told); };
    auto frames = TimeManager::Instance()->OnIntervalRenderedFrames(1);
    return Merge(self.Map(begin), frames.Map(move).Where(isNews)).Map([glide](const T& value) {
        return glide->told = value;
    });
}
inline Observable<float> StepByStep(Observable<float> self, double lerpTime = 1, float startValue = 0) {
    return StepByStep<float, FloatCalculator>(std::move(self), lerpTime, startValue);
}

}  // namespace Zelk::StepByStepObsExt
