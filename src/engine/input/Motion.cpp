/*
 * Follows the device's attitude by adding up its turning and pulling the result towards gravity.
 * Apply only stores the latest readings; BeginFrame works them in.
 */
#include "engine/input/Motion.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/input/InputEvent.h"
#include "engine/input/SystemEvents.h"

namespace Engine {
namespace {

struct State {
    bool isEnabled = false;
    bool hasTurned = false;
    Vector3 turn = {};  // Degrees per second.
    Vector3 acceleration{0, -1, 0};
    // Upright, with the picture's top up.
    Quaternion attitude = Quaternion::AngleAxis(90, Vector3::Right());
};
State state;

}  // namespace

bool Motion::HasGyroscope() { return state.hasTurned || SystemEvents::HasGyroscope(); }

void Motion::SetEnabled(bool enabled) {
    if (state.isEnabled == enabled) return;
    // Starts again from rest, but still remembers that a gyroscope has been heard.
    state = {.isEnabled = enabled, .hasTurned = state.hasTurned};
    SystemEvents::SetMotionEnabled(enabled);
}

Vector3 Motion::Acceleration() { return state.acceleration; }
Quaternion Motion::Attitude() { return state.attitude; }

void Motion::Apply(const InputEvent& event) {
    bool isTurn = event.kind == InputEvent::Kind::Turn;
    state.hasTurned |= isTurn;
    if (state.isEnabled) (isTurn ? state.turn : state.acceleration) = event.value;
}

void Motion::BeginFrame() {
    if (!state.isEnabled) return;
    float time = Time::UnscaledDelta();
    // Speed times duration is the angle: 90 degrees per second over 0.02 seconds turn it by 1.8.
    state.attitude = state.attitude * Quaternion::AngleAxis(Length(state.turn) * time, state.turn);
    // What the gyroscope gets wrong adds up. Gravity shows where down is, while the device is not shaken.
    float strength = Length(state.acceleration);
    if (strength > 0.8f && strength < 1.2f) {
        Quaternion error = Quaternion::FromTo(state.attitude * state.acceleration, {0, 0, -1});
        // Corrects a part of the error, 4 percent in a frame of 0.02 seconds, so that the picture
        // does not jump. The limit keeps long frames from overshooting.
        state.attitude = Slerp({}, error, std::min(time * 2, 1.0f)) * state.attitude;
    }
    state.attitude = Normalized(state.attitude);
}

void Motion::Reset() { state = State(); }

}  // namespace Engine
