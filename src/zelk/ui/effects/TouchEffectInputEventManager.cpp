/*
 * Turns the touches of each frame into events for subscribers and into one mean position in
 * LastTouchPoint. OnUpdate() passes fingers, or else the mouse, through Add(), which both sends
 * the event and adds to sumPos and count; the mean is taken from these afterwards.
 */
#include "zelk/ui/effects/TouchEffectInputEventManager.h"

#include "engine/base/Time.h"
#include "zelk/input/touch/LastTouchPoint.h"
#include "zelk/ui/effects/InputUtil.h"

namespace Zelk {
namespace {

Vector2 SpeedOf(Vector2 way) {
    float seconds = Time::UnscaledDelta();
    // Zero for a frame without any time, which would otherwise divide by zero.
    return seconds > 0 ? way / seconds : Vector2();
}

}  // namespace

const Type<TouchEffectInputEventManager> TouchEffectInputEventManager::type{
    "Zelk::TouchEffectInputEventManager", Component::type, {}, {.startUp = 0}};

const Ref<TouchEffectInputEventManager>& TouchEffectInputEventManager::Instance() {
    return SingletonUtil::Require<TouchEffectInputEventManager>();
}

void TouchEffectInputEventManager::Add(int id, Vector2 pos, Vector2 vel, float push) {
    sumPos += pos;
    count++;
    subject.Push(Event{id, pos, vel, push});
}

void TouchEffectInputEventManager::OnUpdate() {
    const PointerSource* input = InputUtil::Input();
    if (!input) return;
    sumPos = {};
    count = 0;
    for (const Touch& touch : input->Touches()) {
        if (!touch.IsFinger() || touch.phase == TouchPhase::Cancelled) continue;
        float push = touch.phase == TouchPhase::Began ? 1 : touch.phase == TouchPhase::Ended ? -1 : 0;
        Add(touch.finger, touch.position, push == 0 ? SpeedOf(touch.delta) : Vector2(), push);
    }
    if (count == 0) AddMouse(*input);
    // After AddMouse(), which needs the position of the frame before. Also kept while fingers are
    // down, so that the mouse's next speed spans one frame.
    prevPosition = input->MousePosition();
    if (count > 0) {
        // Fingers at x 100 and 300 give 200.
        LastTouchPoint::point = sumPos / float(count);
        vanish = 0;
    } else if (++vanish > 10) {
        // In the eleventh frame without a touch; shorter gaps keep the last point.
        LastTouchPoint::point.reset();
    }
}

void TouchEffectInputEventManager::AddMouse(const PointerSource& input) {
    Vector2 position = input.MousePosition();
    if (input.WasPressed(MouseButton::Left))
        Add(Event::mouse, position, {}, 1);
    else if (input.WasReleased(MouseButton::Left))
        Add(Event::mouse, position, {}, -1);
    else if (input.IsHeld(MouseButton::Left))
        Add(Event::mouse, position, SpeedOf(position - prevPosition), 0);
}

}  // namespace Zelk
