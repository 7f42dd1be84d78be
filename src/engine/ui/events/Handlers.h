#pragma once

namespace Engine {

struct PointerEvent;

/// Where a stick or an arrow key leads.
enum class MoveDirection : unsigned char { Left, Up, Right, Down };

// What a component may hear from the event system. It implements the interfaces that it wants, and is called
// while it is active and enabled. Each event goes to the nearest object with a component that handles it: the
// object under the pointer, or one above it in the hierarchy.

/// On every object from the one under the pointer upwards.
class HoverHandler {
public:
    virtual void OnPointerEnter(PointerEvent& event) = 0;
    virtual void OnPointerExit(PointerEvent& event) = 0;

protected:
    ~HoverHandler() = default;
};

class PressHandler {
public:
    virtual void OnPointerDown(PointerEvent& event) = 0;
    /// Wherever the pointer is by then. Also when the press has become a drag of something else.
    virtual void OnPointerUp(PointerEvent& event) = 0;

protected:
    ~PressHandler() = default;
};

class ClickHandler {
public:
    /// Pressed and released here, without a drag of something else between.
    virtual void OnPointerClick(PointerEvent& event) = 0;

protected:
    ~ClickHandler() = default;
};

class DragHandler {
public:
    /// Pressed here: a drag may follow, or not.
    virtual void OnDragPossible(PointerEvent& /*event*/) {}
    /// Once the pointer has gone farther than the event system's drag threshold.
    virtual void OnBeginDrag(PointerEvent& /*event*/) {}
    virtual void OnDrag(PointerEvent& event) = 0;
    virtual void OnEndDrag(PointerEvent& /*event*/) {}

protected:
    ~DragHandler() = default;
};

class WheelHandler {
public:
    virtual void OnWheel(PointerEvent& event) = 0;

protected:
    ~WheelHandler() = default;
};

// These go to the selected object, and cancel to the nearest one from there upwards that wants it.

class SelectHandler {
public:
    virtual void OnSelect() = 0;
    virtual void OnDeselect() = 0;

protected:
    ~SelectHandler() = default;
};

class SubmitHandler {
public:
    virtual void OnSubmit() = 0;

protected:
    ~SubmitHandler() = default;
};

class CancelHandler {
public:
    /// Whether there is something to cancel now; otherwise it goes on to the objects above.
    virtual bool WantsCancel() const { return true; }
    virtual void OnCancel() = 0;

protected:
    ~CancelHandler() = default;
};

class MoveHandler {
public:
    virtual void OnMove(MoveDirection direction) = 0;

protected:
    ~MoveHandler() = default;
};

}  // namespace Engine
