#pragma once

#include "engine/base/Stream.h"
#include "engine/ui/Fwd.h"
#include "engine/ui/events/Handlers.h"
#include "engine/ui/events/PointerEvent.h"

class TrayItem;

/// The player's hand in a tray. It holds one thing at a time: what other fingers touch meanwhile stays where
/// it is. Each tray has one, and calls Update in each frame.
class TrayHand {
public:
    bool IsHolding() const { return bool(held); }
    /// With a finger on the thing that it holds.
    bool IsScrolling() const;
    /// For signs of what it holds; null for nothing. A finger that goes over the tray may only be about to
    /// scroll, and they would blink with each swipe: the thing counts once the finger rests on it or lifts
    /// it.
    Engine::ReadOnlyValue<TrayItem*> OnShow() const { return shown; }
    void Update();
    /// Of the finger, in pixels.
    Engine::Vector2 Position() const { return position; }
    /// Draws a gamepad's hand along, to where the thing belongs.
    void Pull(Engine::Vector2 way) { pull = way; }
    /// Has the thing let go, as TrayItem::CancelPointer does.
    void Cancel(bool forceCancel);
    /// At the end of the tray: it hears of nothing any more.
    void Forget();

private:
    friend class TrayItem;
    TrayItem* Held() const;
    void Show();

    Engine::Ref<Engine::Component> held;
    int pointerId = -1;
    bool isGamePad = false;
    int frames = 0;         // Since it was taken.
    bool hasMoved = false;  // In this frame.
    Engine::Vector2 position;
    Engine::Vector2 pull;

    Engine::ObservableValue<TrayItem*> shown;
    Engine::Vector2 restingPoint;
    float restSeconds = 0;
};

/// Base of things that lie in a tray and can be taken out of it, such as the toys of a palette. A component
/// derives from it, too, and stands on the thing's own rectangle in a scroll view.
///
/// A finger that goes sideways scrolls the tray. One that goes up lifts the thing, and carries it until it
/// lets go. A gamepad does the same with DragWithGamepad.
class TrayItem : public Engine::PressHandler, public Engine::DragHandler {
public:
    enum class State : unsigned char { None, MovingParts, Scroll };

    /// The player has it in his hand, or his finger on it.
    bool IsTouching() const;
    /// It was pulled out, not only touched.
    bool IsLifted() const { return state == State::MovingParts; }
    /// The player lets it go, or with `forceCancel` it goes back to where it was. With `cancelable` it may
    /// stay in his hand, where it does not fit; then the answer is false.
    bool CancelPointer(bool forceCancel, bool cancelable);

    void OnPointerDown(Engine::PointerEvent& event) final;
    void OnDrag(Engine::PointerEvent& event) final;
    void OnPointerUp(Engine::PointerEvent& event) final;

protected:
    ~TrayItem() = default;

    virtual TrayHand& Hand() const = 0;
    State GetState() const { return state; }
    /// For a click with a gamepad. See GamePadDragAssist for the mode.
    void DragWithGamepad(bool fixedDragMode);

    // What happens to it. Lengths and points are pixels of the screen.

    virtual void OnTake() = 0;
    virtual bool CanLift() const { return true; }
    /// The finger is so far above the point where it went down, but not far enough to lift it.
    virtual void OnRise(float /*height*/) {}
    virtual void OnLift() {}
    /// In each frame from then on. The point is under the finger.
    virtual void OnCarry(Engine::Vector2 point) = 0;
    /// Whether it can be let go here. Asked only if it may stay in the hand.
    virtual bool OnOffer() { return true; }
    /// The hand is free again. GetState still tells what it was doing.
    virtual void OnLetGo(bool isCancelled) = 0;

private:
    friend class TrayHand;
    Engine::Component& Self() const;
    Engine::Ref<Engine::ScrollView> FindScroll() const;
    /// The one that it scrolls now. Null when it does not.
    Engine::Ref<Engine::ScrollView> FindDraggedScroll() const;
    void StopScroll();

    State state = State::None;
};
