/*
 * Turns the touches of each frame into events with position, velocity and push, and keeps
 * LastTouchPoint at their average. OnUpdate chooses the touches, and Add publishes each one while
 * summing the positions, so count and sum must be cleared before the loop.
 */
#include "ui/effects/TouchEffectInputEventManager.h"

#include "core/objects/SingletonUtil.h"
#include "engine/base/Time.h"
#include "engine/input/PointerSource.h"
#include "engine/ui/events/EventSystem.h"
#include "input/touch/LastTouchPoint.h"

namespace Zelk {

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
    if (!EventSystem::Current()) return;
    count = 0;
    sumPos = {};
    float seconds = Time::UnscaledDelta();
    std::span<const Touch> touches = PointerSource::Current().Touches();
    bool areFingersThere = std::ranges::any_of(touches, &Touch::IsFinger);
    for (const Touch& touch : touches) {
        // Once a finger is there, touches that are not fingers are left out.
        if (touch.phase == TouchPhase::Cancelled || touch.IsFinger() != areFingersThere) continue;
        int id = touch.IsFinger() ? touch.finger : Event::mouse;
        bool isMoving = touch.phase == TouchPhase::Moved || touch.phase == TouchPhase::Stationary;
        // The test for time avoids a division by zero. A delta of 20 in 0.02 seconds gives 1000.
        Vector2 velocity = isMoving && seconds > 0 ? touch.delta / seconds : Vector2();
        Add(id, touch.position, velocity, isMoving ? 0.f : touch.phase == TouchPhase::Began ? 1.f : -1.f);
    }
    constexpr int enough = 10;
    // Counts updates without a touch: the point outlives the last touch by ten of them and is
    // cleared on the eleventh.
    vanish = count > 0 ? 0 : vanish + 1;
    if (count > 0)
        LastTouchPoint::point = sumPos / float(count);
    else if (vanish > enough)
        LastTouchPoint::point.reset();
}

}  // namespace Zelk
