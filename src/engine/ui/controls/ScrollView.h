#pragma once

#include "engine/base/Stream.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/events/Handlers.h"

namespace Engine {

/// Shows a part of its content, which a finger or the wheel moves. Let go, it runs on and comes to rest; past
/// its ends it gives like rubber. Moves the content's anchored position, which other code may write, too.
///
/// While it is disabled, the player cannot scroll.
class ScrollView final : public UiComponent, public DragHandler, public WheelHandler {
public:
    static const Type<ScrollView> type;

    const Ref<RectTransform>& Content() const { return content; }
    void SetContent(const Ref<RectTransform>& rect) { content = rect; }
    /// What the content is seen through; its own rectangle when none is set.
    RectTransform& Viewport() const;
    void SetViewport(const Ref<RectTransform>& rect) { viewport = rect; }

    bool ScrollsHorizontally() const { return isHorizontal; }
    void SetScrollsHorizontally(bool scrolls) { isHorizontal = scrolls; }
    bool ScrollsVertically() const { return isVertical; }
    void SetScrollsVertically(bool scrolls) { isVertical = scrolls; }

    /// In units per second.
    Vector2 Velocity() const { return velocity; }
    void SetVelocity(Vector2 newVelocity) { velocity = newVelocity; }

    /// From 0 to 1: x is 0 at the start, y is 1 at the top. What is smaller than the view is always there.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    /// Until a part of the content can be seen. Happens by itself when gamepad or keys select one.
    void GlideTo(const RectTransform& part);
    /// Hears the normalised position whenever the content has moved.
    Observable<Vector2> OnMoved() const { return moved; }
    bool IsDragging() const { return isDragging; }

    void OnDragPossible(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnWheel(PointerEvent& event) override;

private:
    void OnDisable() override;
    void OnLateUpdate() override;
    bool Scrolls(int axis) const { return axis == 0 ? isHorizontal : isVertical; }
    /// In coordinates of the viewport.
    Rect AreaOf(const RectTransform& part) const;
    /// What is missing to bring the content back within its ends, after a move.
    Vector2 Excess(Vector2 move) const;
    /// Where the content is when the finger that drags it is there, in coordinates of the viewport.
    Vector2 PositionFor(Vector2 point) const;
    void MoveTo(Vector2 position);
    void Stop();

    // Saved.
    Ref<RectTransform> content;
    Ref<RectTransform> viewport;
    bool isHorizontal = false;
    bool isVertical = true;
    bool isElastic = true;
    /// About how many seconds the way back takes.
    float elasticity = 0.1f;
    bool hasInertia = true;
    /// What is left of the speed after a second.
    float deceleration = 0.1f;
    /// Units for a notch.
    float wheelStep = 90;

    // This run only.
    Vector2 velocity;
    Vector2 glide;  // The way that is still to go by itself.
    bool isDragging = false;
    bool isThrown = false;  // Let go in this frame, while it moved.
    int finger = 0;         // The one that drags: of several, the last that began.
    Vector2 dragStart;
    Vector2 contentStart;
    Vector2 lastPosition;
    Subject<Vector2> moved;
};

}  // namespace Engine
