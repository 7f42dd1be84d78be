#pragma once

#include <algorithm>

namespace Engine {

/// One step of a critically damped spring: the way to a target that may move, without swinging past it.
/// `smoothTime` is about how many seconds it takes. The velocity, in units per second, is kept by the caller
/// from step to step.
inline float SpringStep(float current, float target, float& velocity, float smoothTime, float seconds) {
    if (seconds <= 0) return current;
    smoothTime = std::max(smoothTime, 0.0001f);
    float omega = 2 / smoothTime;
    float x = omega * seconds;
    float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    float distance = current - target;
    float change = (velocity + omega * distance) * seconds;
    velocity = (velocity - omega * change) * decay;
    float next = target + (distance + change) * decay;
    if ((target - current > 0) != (next > target)) return next;
    // It would pass the target.
    velocity = 0;
    return target;
}

}  // namespace Engine
