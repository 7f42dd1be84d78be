/*
 * Lets one thing at a time be picked up from a scrolling tray, by finger or gamepad, and decides
 * whether a drag scrolls the tray or carries the thing. The hand holds what is shared: the thing,
 * its pointer and the last position. A press fills it, drags move the item's state from None to
 * Scroll or MovingParts, and CancelPointer empties it again. The hand's Update has to run in each
 * frame meanwhile, since its delays and the repeated carrying count on it.
 */
#include "game/common/elements/TrayItem.h"

#include "engine/base/Time.h"
#include "engine/ui/controls/ScrollView.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/gamepad/GamePadDragAssist.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/touch/LastTouchPoint.h"
#include "zelk/input/touch/ScreenUnit.h"

using namespace Engine;
using namespace Zelk;

namespace {

float Centimetres(float length) { return ScreenUnitExt::Convert(length, ScreenUnit::CM, ScreenUnit::Pixel); }

}  // namespace

TrayItem* TrayHand::Held() const { return dynamic_cast<TrayItem*>(held.Get()); }

bool TrayHand::IsScrolling() const { return held && Held()->state == TrayItem::State::Scroll; }

void TrayHand::Show() {
    constexpr float patience = 0.12f;  // In seconds.
    const float trembling = Centimetres(0.05f);
    TrayItem* item = Held();
    if (!item || IsScrolling()) return shown.Set(nullptr);
    Vector2 finger = LastTouchPoint::point.value_or(Vector2());
    restSeconds += Time::UnscaledDelta();
    // Trembling within 0.05 cm keeps the rest going; a longer move starts it anew. At 0.05 seconds
    // a frame, the third quiet frame makes 0.15 and passes the 0.12.
    if (Distance(finger, restingPoint) > trembling) {
        restingPoint = finger;
        restSeconds = 0;
    }
    if (isGamePad || item->IsLifted() || restSeconds > patience) shown.Set(item);
}

// A change between gamepad and touch cancels by force, but only from the third update on.
// Otherwise a carried thing that had no drag since the last update hears its last position again.
void TrayHand::Update() {
    Show();
    if (!held) return;
    // The monitor hears of a first touch a little later than the thing.
    constexpr int settled = 2;
    bool hasChangedMode = InputMonitor::Instance()->IsGamePadMode() != isGamePad;
    // Without a drag the view may still move, and what lies below the thing.
    if (++frames > settled && hasChangedMode)
        Cancel(true);
    else if (Held()->state == TrayItem::State::MovingParts && !std::exchange(hasMoved, false))
        Held()->OnCarry(position);
    FramerateManager::Instance()->OneShotUpper(float(FramerateManager::MaxRefreshRate()));
}

void TrayHand::Cancel(bool forceCancel) {
    if (held) Held()->CancelPointer(forceCancel, false);
}

void TrayHand::Forget() {
    // Emptied before the calls below, so if one of them leads back to CancelPointer, nothing is
    // held any more and it returns at once.
    if (!std::exchange(held, nullptr)) return;
    pointerId = -1;
    // At the end of the program these may be gone.
    if (auto monitor = SingletonUtil::TryGet<InputMonitor>()) monitor->SetDummyTarget(nullptr);
    if (auto assist = SingletonUtil::TryGet<GamePadDragAssist>()) assist->EndDragParts();
}

// A class that derives from TrayItem must be a Component too; otherwise this cast of a reference
// throws std::bad_cast.
Component& TrayItem::Self() const { return const_cast<Component&>(dynamic_cast<const Component&>(*this)); }

bool TrayItem::IsTouching() const { return Hand().held == &Self(); }

Ref<ScrollView> TrayItem::FindScroll() const {
    return Self().GetSceneObject()->TryGetComponentInParents<ScrollView>(true);
}

Ref<ScrollView> TrayItem::FindDraggedScroll() const {
    Ref<ScrollView> scroll = state == State::Scroll ? FindScroll() : nullptr;
    return scroll && scroll->IsDragging() ? scroll : nullptr;
}

void TrayItem::OnPointerDown(PointerEvent& event) {
    TrayHand& hand = Hand();
    if (hand.IsHolding()) return;
    state = State::None;
    hand.held = &Self();
    hand.pointerId = event.pointer;
    hand.isGamePad = event.pointer == GamePadDragAssist::pointerId;
    hand.frames = 0;
    hand.hasMoved = false;
    hand.position = event.position;
    hand.restSeconds = 0;
    InputMonitor::Instance()->SetDummyTarget(Self().GetSceneObject());
    if (Ref<ScrollView> scroll = FindScroll()) scroll->SetVelocity({});
    OnTake();
}

void TrayItem::OnDrag(PointerEvent& event) {
    TrayHand& hand = Hand();
    if (!IsTouching() || event.pointer != hand.pointerId) return;
    hand.position = event.position;
    Vector2 way = event.position - event.pressPosition;
    // A gamepad does not scroll with it.
    bool isPulledOut = hand.isGamePad || way.y > Centimetres(0.8f);
    // A touch lifts after 0.8 cm upwards, even from a scroll that has begun; a gamepad lifts at
    // its first drag.
    if (state != State::MovingParts && CanLift() && isPulledOut) {
        // Before the state changes, because FindDraggedScroll finds nothing outside of Scroll.
        StopScroll();
        state = State::MovingParts;
        OnLift();
    }
    if (state == State::MovingParts) {
        hand.hasMoved = true;
        OnCarry(event.position);
        // The pull is used up whatever the device, but shifts only a gamepad. The event is a
        // reference, so the caller gets the new position.
        if (Vector2 pull = std::exchange(hand.pull, {}); hand.isGamePad) event.position += pull;
        return;
    }
    if (CanLift()) OnRise(std::max(way.y, 0.f));
    // Quick fingers scroll at once, slow ones after a while.
    bool isSideways = std::abs(event.delta.x) > 2 || std::abs(way.x) > Centimetres(0.3f);
    Ref<ScrollView> scroll = FindScroll();
    if (state == State::None && isSideways) {
        state = State::Scroll;
        if (scroll) scroll->OnBeginDrag(event);
    }
    if (state == State::Scroll && scroll) scroll->OnDrag(event);
}

// Ends a scroll with the real event before CancelPointer, whose StopScroll would otherwise set the
// speed to zero. Only a gamepad's release can be refused.
void TrayItem::OnPointerUp(PointerEvent& event) {
    TrayHand& hand = Hand();
    if (!IsTouching() || event.pointer != hand.pointerId) return;
    // The tray runs on.
    if (Ref<ScrollView> scroll = FindDraggedScroll()) scroll->OnEndDrag(event);
    // A touch that the system has taken away is no click, and puts nothing down.
    CancelPointer(!event.mayClick, hand.isGamePad);
}

void TrayItem::StopScroll() {
    Ref<ScrollView> scroll = FindDraggedScroll();
    if (!scroll) return;
    PointerEvent event;
    event.pointer = Hand().pointerId;
    scroll->OnEndDrag(event);
    scroll->SetVelocity({});
}

bool TrayItem::CancelPointer(bool forceCancel, bool cancelable) {
    if (!IsTouching()) return true;
    if (!SingletonUtil::CreatableSingletonOnPlayMode()) {
        // The program ends, and nobody sees or hears where it goes.
        Hand().Forget();
        return true;
    }
    // A refused offer changes nothing, and the thing stays held.
    if (!forceCancel && cancelable && !OnOffer()) return false;
    StopScroll();
    // After StopScroll, which needs the pointer, and before OnLetGo, which thus finds the hand
    // empty.
    Hand().Forget();
    OnLetGo(forceCancel);
    Hand().Show();  // The last thing out of it may end the screen.
    return true;
}

void TrayItem::DragWithGamepad(bool fixedDragMode) {
    if (!InputMonitor::Instance()->IsGamePadMode() || Hand().IsHolding()) return;
    const Ref<GamePadDragAssist>& assist = GamePadDragAssist::Instance();
    assist->SetFixedDragMode(fixedDragMode);
    // The callback cancels by force, without asking OnOffer.
    assist->StartDragParts(Self().GetSceneObject(), [this](PointerEvent&) { CancelPointer(true, false); });
    InputMonitor::Instance()->ClearSelectable();
}
