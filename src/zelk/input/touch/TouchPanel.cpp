/*
 * Turns pointer events and the mouse into touches, pairs of touches into pinches, and pushes both
 * to the panel's streams. Down, Drag and Up do the work: the handlers call them at once, and
 * OnUpdate calls them for the two fingers that the mouse moves, before it samples the fingers and
 * pushes the per-frame streams. Subscribers run in the middle of these methods and may end
 * touches, so state is settled before a push and looked up again where it is needed afterwards.
 */
#include "zelk/input/touch/TouchPanel.h"

#include <algorithm>

#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/input/PointerSource.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/input/cameras/CameraHolder.h"

namespace Zelk {
namespace {

// The two that the mouse moves. They only come while there are no others.
constexpr int firstOfMouse = 1, secondOfMouse = 2;

bool IsFinger(int pointer) {
    return std::ranges::any_of(PointerSource::Current().Touches(), [&](const Touch& touch) {
        return touch.finger == pointer && touch.IsFinger();
    });
}

}  // namespace

const Type<TouchPanel> TouchPanel::type{
    "Zelk::TouchPanel", Component::type, {{"worldCamera", &TouchPanel::worldCamera}}, {.order = 100000}};

const Ref<Camera>& TouchPanel::TargetCamera() const {
    return worldCamera ? worldCamera : CameraHolder::Main();
}

ViewportPoint TouchPanel::PointOf(Vector2 pixel) const {
    return ViewportPoint::FromScreen(TargetCamera(), ScreenUnit::Pixel, pixel);
}

// Both links are needed: through `behind` this panel hands its fingers on, and through `before`
// the other one fetches them. The other panel must not be null.
void TouchPanel::LeavePinchesTo(const Ref<TouchPanel>& other) {
    behind = other;
    other->before = this;
}

void TouchPanel::OnPointerDown(PointerEvent& event) { Down(event.pointer, event.position, &event); }
void TouchPanel::OnBeginDrag(PointerEvent& event) {
    FingerEventData2* finger = Find(event.pointer);
    if (!finger) return;
    finger->data.BeginDrag(PointOf(event.position - event.delta));
    // A running pinch has its starting values from before this shift, so it is made anew from the
    // new places, as in Down.
    const FingerEventData2 *first = FindPinching(0), *second = FindPinching(1);
    if (first && second) pinchData.MakePinchData(first->data, second->data, TargetCamera(), true);
}

void TouchPanel::OnDrag(PointerEvent& event) { Drag(event.pointer, event.position); }
void TouchPanel::OnPointerUp(PointerEvent& event) { Up(event.pointer, !event.mayClick); }

TouchPanel::FingerEventData2* TouchPanel::Find(int pointer) const {
    auto found = std::ranges::find_if(fingerList, [pointer](const auto& each) {
        return each->data.pointerId == pointer && !each->isLeaving;
    });
    return found == fingerList.end() ? nullptr : found->get();
}

TouchPanel::FingerEventData2* TouchPanel::FindLast() const {
    auto found = std::find_if(fingerList.rbegin(), fingerList.rend(),
                              [](const auto& each) { return !each->isLeaving; });
    return found == fingerList.rend() ? nullptr : found->get();
}

// Needs no look at isLeaving: Up sets the numbers back to -1 before anyone hears that a finger of
// the pinch leaves.
TouchPanel::FingerEventData2* TouchPanel::FindPinching(int number) const {
    auto found = std::ranges::find(fingerList, number, [](const auto& each) { return each->pinchNumber; });
    return found == fingerList.end() ? nullptr : found->get();
}

void TouchPanel::Down(int pointer, Vector2 pixel, PointerEvent* event) {
    Up(pointer);
    // A finger stays here only while it is alone on both panels. Say A is down here and B comes:
    // LeaveFingers cancels A and puts it down behind, where it becomes the single finger, then B
    // follows and completes the pinch. The event is not null here, since MoveTwoFingers does
    // nothing on a panel with one behind it.
    if (behind && (FindLast() || behind->FindLast())) {
        LeaveFingers();
        return Leave(*event);
    }
    if (before) before->LeaveFingers();
    if (fingerEventDataPool.empty()) fingerEventDataPool.push_back(std::make_unique<FingerEventData2>(*this));
    fingerList.push_back(std::move(fingerEventDataPool.back()));
    fingerEventDataPool.pop_back();
    FingerEventData2& finger = *fingerList.back();
    finger.pinchNumber = -1;
    finger.isLeaving = false;
    finger.event = event;
    finger.data.pointerId = pointer;
    finger.data.finger = IsFinger(pointer);
    finger.data.distanceCMSum = 0;
    finger.data.dragging = false;
    finger.data.ClearInternalData(PointOf(pixel), TargetCamera());
    // ClearInternalData has to come first, because the begin is taken from the sample that it
    // sets.
    finger.data.beginTime = finger.data.GetInternalData().time;

    mmdown.Push(finger.data);
    // Whoever hears of a touch may end it.
    if (nowPinching || Find(pointer) != &finger) return;
    if (!singleFinger) {
        singleFinger = &finger;
        ssdown.Push(finger.data);
        return;
    }
    // Set before sscancel is pushed: if a subscriber then lifts one of the two, Up ends the pinch
    // and the check below keeps pinchBegin silent. isPinchTold is still false at that time, so no
    // pinchEnd comes without a begin.
    nowPinching = true;
    FingerEventData2& other = *std::exchange(singleFinger, nullptr);
    other.pinchNumber = 0;
    finger.pinchNumber = 1;
    sscancel.Push(other.data);
    if (!nowPinching) return;
    pinchData.MakePinchData(other.data, finger.data, TargetCamera(), true);
    isPinchTold = true;
    pinchBegin.Push(pinchData);
}

void TouchPanel::Drag(int pointer, Vector2 pixel) {
    FingerEventData2* finger = Find(pointer);
    if (!finger) return;
    finger->data.UpdateInternalData(PointOf(pixel));
    // Summed step by step, so a finger that goes 1 cm out and 1 cm back has gone 2 cm. The sample
    // must be updated first, since the delta is taken from it.
    finger->data.distanceCMSum += finger->data.GetDistanceDelta(ScreenUnit::CM);
    finger->data.dragging = true;
    mmdrag.Push(finger->data);
    if (finger == singleFinger) ssdrag.Push(finger->data);
}

void TouchPanel::Up(int pointer, bool isCancelled) {
    FingerEventData2* finger = Find(pointer);
    if (!finger) return;
    // From here on Find passes over the finger, so a subscriber that lifts it again changes
    // nothing.
    finger->isLeaving = true;
    bool wasSingle = singleFinger == finger;
    if (wasSingle) singleFinger = nullptr;
    bool wasPinching = nowPinching && finger->pinchNumber >= 0;
    if (wasPinching) {
        nowPinching = false;
        for (const auto& each : fingerList) each->pinchNumber = -1;
    }
    mmup.Push(finger->data);
    if (wasSingle) (isCancelled ? sscancel : ssup).Push(finger->data);
    if (wasPinching && std::exchange(isPinchTold, false)) pinchEnd.Push(pinchData);
    // Looked up only now, because subscribers may have changed the list during the pushes.
    auto place = std::ranges::find(fingerList, finger, [](const auto& each) { return each.get(); });
    fingerEventDataPool.push_back(std::move(*place));
    fingerList.erase(place);
}

void TouchPanel::LeaveFingers() {
    while (FingerEventData2* finger = FindLast()) {
        PointerEvent& event = *finger->event;
        Up(finger->data.pointerId, true);
        Leave(event);
    }
}

void TouchPanel::Leave(PointerEvent& event) {
    event.pressed = event.dragged = behind->GetSceneObject();
    behind->OnPointerDown(event);
}

void TouchPanel::OnDisable() {
    // Nobody will tell the panel when they leave.
    while (FingerEventData2* finger = FindLast()) Up(finger->data.pointerId, true);
    isRightButtonHere = false;
}

void TouchPanel::OnUpdate() {
    // The mouse's fingers come first, so that the streams below see them, and are lifted
    // afterwards: each frame in which the mouse moves them is a pinch of its own. `dragging` is
    // cleared after TellPinch has read it, and the mouse position is kept last for the next
    // comparison.
    bool areOfMouse = MoveTwoFingers();
    for (const auto& finger : fingerList) finger->data.UpdateInternalDataIfNotUpdate();
    TellPinch();
    // A subscriber may end the touches.
    for (std::size_t i = 0; i < fingerList.size(); i++) mmpressing.Push(fingerList[i]->data);
    if (singleFinger) sspressing.Push(singleFinger->data);
    update.Push(singleFinger ? &singleFinger->data : nullptr);
    if (areOfMouse) {
        Up(firstOfMouse);
        Up(secondOfMouse);
    }
    for (const auto& finger : fingerList) finger->data.dragging = false;
    prevInputMousePos = Input::MousePosition();
}

void TouchPanel::TellPinch() {
    const FingerEventData2 *first = FindPinching(0), *second = FindPinching(1);
    if (nowPinching && first && second) {
        pinchData.MakePinchData(first->data, second->data, TargetCamera(), false);
        if (first->data.dragging || second->data.dragging) pinch.Push(pinchData);
        if (nowPinching) pinchPressing.Push(pinchData);
    }
    pinchUpdate.Push(nowPinching ? &pinchData : nullptr);
}

bool TouchPanel::MoveTwoFingers() {
    Vector2 mouse = Input::MousePosition();
    // Noted at the press, ahead of the returns below, so that a drag counts by where it began and
    // not by where the mouse is now.
    if (Input::WasPressed(MouseButton::Right)) isRightButtonHere = IsTopmostAt(mouse);
    if (!Input::Touches().empty() || behind) return false;

    Vector2 from, to, fromMiddle, toMiddle;  // Of the first finger; the second lies on the other side.
    if (Input::IsHeld(MouseButton::Right)) {
        if (!isRightButtonHere || Distance(prevInputMousePos, mouse) <= 0.001f) return false;
        // Both fingers keep 100 pixels from the mouse, so the pinch only moves. When the mouse
        // goes from (300, 200) to (310, 200), the first goes from (200, 200) to (210, 200) and the
        // second from (400, 200) to (410, 200).
        from = to = {-100, 0};
        fromMiddle = prevInputMousePos;
        toMiddle = mouse;
    } else {
        float wheel = Input::Wheel().y;
        if (wheel == 0 || !IsTopmostAt(mouse)) return false;
        float height = float(Device::Current().ScreenSize().height);
        Vector2 diagonal = Vector2{1, -1} * std::sqrt(0.5f);
        from = diagonal * height;
        constexpr float perNotch = 0.15f;
        // Through the exponent notches multiply: a wheel value of 1 scales the distance by about
        // 1.16 and -1 by about 0.86, which together give 1 again. At a height of 1000 the first
        // takes each finger from 1000 to about 1162 pixels from the mouse.
        to = diagonal * (height * std::exp(perNotch * wheel));
        fromMiddle = toMiddle = mouse;
    }
    Down(firstOfMouse, fromMiddle + from);
    Down(secondOfMouse, fromMiddle - from);
    Drag(firstOfMouse, toMiddle + to);
    Drag(secondOfMouse, toMiddle - to);
    return true;
}

bool TouchPanel::IsTopmostAt(Vector2 pixel) const {
    if (!EventSystem::Current()) return false;
    Ref<SceneObject> topmost = EventSystem::Raycast(pixel).object;
    // The panel before this one counts as well, because it leaves the mouse's two fingers to the
    // panel behind it.
    return topmost == GetSceneObject() || (before && topmost == before->GetSceneObject());
}

bool TouchPanel::Takes(Vector2 screenPoint, const Ref<Camera>& camera) const {
    if (!raycast.HasSubscribers()) return true;
    const Ref<Camera>& seenThrough = camera ? camera : TargetCamera();
    // raycastEvent is not in fingerList, so asking leaves the real touches alone. If no subscriber
    // changes the result, the point is taken.
    raycastEvent.ClearInternalData(ViewportPoint::FromScreen(seenThrough, ScreenUnit::Pixel, screenPoint),
                                   seenThrough);
    RaycastEventResult result;
    raycast.Push(TouchAndRaycastEventData{raycastEvent, result});
    return result.valid;
}

}  // namespace Zelk
