/*
 * Moves a content rectangle behind a viewport by dragging, throwing, wheel and gliding. Events set
 * the state, and OnLateUpdate carries it on each frame: it measures speed while a finger drags,
 * else works off what is left to glide, else lets the velocity run out and pulls the content back
 * to its edge. Excess decides what is too far, and every move goes through MoveTo, which guards
 * locked axes and tells subscribers.
 */
#include "engine/ui/controls/ScrollView.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Time.h"
#include "engine/math/Spring.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/events/PointerEvent.h"

namespace Engine {
namespace {

/// How far rubber gives way to a pull of that length, at a view of that length.
float Give(float pull, float length) {
    if (length <= 0) return 0;
    // Grows ever more slowly and stays below the length: a pull of 100 at a view of 550 gives (1 -
    // 1 / 1.1) * 550 = 50.
    float give = (1 - 1 / (std::abs(pull) * 0.55f / length + 1)) * length;
    return pull < 0 ? -give : give;
}

}  // namespace

const Type<ScrollView> ScrollView::type{"ScrollView",
                                        UiComponent::type,
                                        {{"content", &ScrollView::content},
                                         {"viewport", &ScrollView::viewport},
                                         {"horizontal", &ScrollView::isHorizontal},
                                         {"vertical", &ScrollView::isVertical},
                                         {"elastic", &ScrollView::isElastic},
                                         {"elasticity", &ScrollView::elasticity},
                                         {"inertia", &ScrollView::hasInertia},
                                         {"deceleration", &ScrollView::deceleration},
                                         {"wheelStep", &ScrollView::wheelStep}}};

RectTransform& ScrollView::Viewport() const { return viewport ? *viewport : GetRect(); }

Vector2 ScrollView::NormalizedPosition() const {
    if (!content) return {0, 1};
    Rect area = AreaOf(*content), view = Viewport().Rect();
    Vector2 room = area.Size() - view.Size();
    // From 0 at the left and bottom to 1 at the right and top. Content that fits counts as left
    // and top. A content from -200 to 100 in a view from 0 to 100 has a room of 200 and stands at
    // 200 / 200 = 1.
    Vector2 position{0, 1};
    for (int axis : {0, 1})
        if (room[axis] > 0) position[axis] = (view.Min()[axis] - area.Min()[axis]) / room[axis];
    return position;
}

void ScrollView::SetNormalizedPosition(Vector2 position) {
    if (!content) return;
    Rect area = AreaOf(*content), view = Viewport().Rect();
    // Axes without room to scroll keep the move from Excess, which puts them at their start.
    Vector2 room = area.Size() - view.Size(), move = Excess({});
    for (int axis : {0, 1})
        if (Scrolls(axis) && room[axis] > 0)
            move[axis] = view.Min()[axis] - position[axis] * room[axis] - area.Min()[axis];
    Stop();
    MoveTo(content->AnchoredPosition() + move);
}

void ScrollView::GlideTo(const RectTransform& part) {
    if (!content || isDragging || !part.IsChildOf(*content)) return;
    Rect area = AreaOf(part), view = Viewport().Rect();
    for (int axis : {0, 1}) {
        if (!Scrolls(axis)) continue;
        // A piece of what comes next shows, too.
        float more = 0.3f * area.Size()[axis];
        // The glide still to come is counted in, so calls in a row add up correctly. In a view
        // from 0 to 100, a part from 120 to 140 wants 6 more and gets a glide of 100 - 146 = -46.
        // If both ends stick out, the start wins.
        float beyondStart = view.Min()[axis] - (area.Min()[axis] + glide[axis] - more);
        float beyondEnd = view.Max()[axis] - (area.Max()[axis] + glide[axis] + more);
        glide[axis] += beyondStart > 0 ? beyondStart : std::min(beyondEnd, 0.f);
    }
    velocity = {};
    glide += Excess(glide);
}

void ScrollView::Stop() { velocity = glide = {}; }

// A finger halts the content before it has moved far enough to drag.
void ScrollView::OnDragPossible(PointerEvent&) { Stop(); }

void ScrollView::OnBeginDrag(PointerEvent& event) {
    // If the point cannot be found, isDragging stays false and OnDrag does nothing.
    if (!content || !TryScreenToLocal(Viewport(), event.pressPosition, event.pressCamera, dragStart)) return;
    contentStart = content->AnchoredPosition();
    finger = event.pointer;
    isDragging = true;
    // The way up to here was too short for a drag. It shall not count as if it had been gone in one frame.
    Vector2 before;
    if (TryScreenToLocal(Viewport(), event.position - event.delta, event.pressCamera, before))
        lastPosition = PositionFor(before);
}

void ScrollView::OnDrag(PointerEvent& event) {
    Vector2 point;
    if (!isDragging || event.pointer != finger || !content ||
        !TryScreenToLocal(Viewport(), event.position, event.pressCamera, point))
        return;
    MoveTo(PositionFor(point));
}

void ScrollView::OnEndDrag(PointerEvent& event) {
    if (!isDragging || event.pointer != finger) return;
    isDragging = false;
    // A finger that moved in its last event gets one more measurement of speed in OnLateUpdate.
    // Otherwise the velocity from the drag stands.
    isThrown = event.delta != Vector2();
}

void ScrollView::OnWheel(PointerEvent& event) {
    if (!content) return;
    Vector2 move = event.wheel * -wheelStep;
    // A plain wheel also moves what only goes sideways.
    if (isHorizontal && !isVertical && move.x == 0) move.x = -move.y;
    velocity = {};
    // Added to what is left, so quick turns of the wheel sum up, then cut at the edge.
    glide += move;
    glide += Excess(glide);
}

void ScrollView::OnDisable() {
    isDragging = isThrown = false;
    Stop();
}

void ScrollView::OnLateUpdate() {
    if (!content) return;
    float seconds = Time::UnscaledDelta();
    Vector2 position = content->AnchoredPosition();
    // Cleared as it is read, so the extra measurement happens in one frame only.
    if (bool isLast = std::exchange(isThrown, false); isLast || isDragging) {
        for (int axis : {0, 1}) {
            if (!hasInertia || seconds <= 0) break;
            float speed = (position[axis] - lastPosition[axis]) / seconds;
            // A finger that has left moved for a part of the frame only, and was faster than it seems.
            bool isSlower = speed * velocity[axis] >= 0 && std::abs(speed) < std::abs(velocity[axis]);
            // Smooths jitter: a frame of 0.02 seconds goes half of the way to the new speed, one
            // of 0.04 or more all of it.
            if (!isLast || !isSlower) velocity[axis] = Mix(velocity[axis], speed, Clamp01(seconds * 25));
        }
    } else if (glide != Vector2()) {
        // The share depends on time, not on the number of frames: 0.02 seconds cover about a
        // third. The last half unit goes at once, or the glide would never end.
        Vector2 step = Length(glide) < 0.5f ? glide : glide * (1 - std::exp(-20 * seconds));
        glide -= step;
        MoveTo(position + step);
    } else if (Vector2 back = Excess({}); velocity != Vector2() || back != Vector2()) {
        for (int axis : {0, 1}) {
            if (isElastic && back[axis] != 0) {
                position[axis] = SpringStep(position[axis], position[axis] + back[axis], velocity[axis],
                                            elasticity, seconds);
                if (std::abs(back[axis]) < 0.05f) position[axis] += back[axis];
            } else {
                // Deceleration is the share of speed left after a second: at 0.1, 300 falls to 30.
                velocity[axis] = hasInertia ? velocity[axis] * std::pow(deceleration, seconds) : 0;
                position[axis] += velocity[axis] * seconds;
            }
            // Ends the slow tail, so that the view comes to rest.
            if (std::abs(velocity[axis]) < 1) velocity[axis] = 0;
        }
        // Without elasticity the edge is hard, and whatever went past it is taken back in the same
        // frame.
        if (!isElastic) position += Excess(position - content->AnchoredPosition());
        MoveTo(position);
    }
    // Comes after all moves, so the next frame measures only what happened since.
    lastPosition = content->AnchoredPosition();
}

Rect ScrollView::AreaOf(const RectTransform& part) const {
    const RectTransform& view = Viewport();
    Rect rect = part.Rect();
    // The usual case, a child of the view that is not turned, needs no matrices.
    if (part.Parent() == &view && part.LocalRotation() == Quaternion()) {
        Vector2 scale = part.LocalScale().Xy();
        Vector2 corner = part.LocalPosition().Xy() + rect.Min() * scale;
        return {corner.x, corner.y, rect.width * scale.x, rect.height * scale.y};
    }
    Matrix4x4 toView = view.WorldToLocal() * part.LocalToWorld();
    Vector2 a = toView.Point({rect.x, rect.y, 0}).Xy();
    Vector2 b = toView.Point({rect.x + rect.width, rect.y + rect.height, 0}).Xy();
    // Mirroring or turning may swap the corners, so they are sorted again.
    return Rect::FromCorners({std::min(a.x, b.x), std::min(a.y, b.y)},
                             {std::max(a.x, b.x), std::max(a.y, b.y)});
}

// How far the content must still go to be in bounds after the given move; zero if it is. Callers
// make sure that there is content.
Vector2 ScrollView::Excess(Vector2 move) const {
    Rect area = AreaOf(*content), view = Viewport().Rect();
    Vector2 min = area.Min() + move, max = area.Max() + move, back;
    constexpr float nothing = 0.001f;
    for (int axis : {0, 1}) {
        if (!Scrolls(axis)) continue;
        // In a view from 0 to 100, content from -200 to 100 moved by -30 ends at 70, so 30 comes
        // back. A negative atStart is a gap at the left or bottom, a positive atEnd one at the
        // right or top.
        float atStart = view.Min()[axis] - min[axis], atEnd = view.Max()[axis] - max[axis];
        // What is smaller than the view lies at its start: on the left, or at the top.
        bool fits = area.Size()[axis] <= view.Size()[axis];
        if (fits)
            back[axis] = axis == 0 ? atStart : atEnd;
        else if (atStart < 0)
            back[axis] = atStart;
        else if (atEnd > 0)
            back[axis] = atEnd;
        // Rounding must not leave a rest that OnLateUpdate would chase forever.
        if (std::abs(back[axis]) < nothing) back[axis] = 0;
    }
    return back;
}

Vector2 ScrollView::PositionFor(Vector2 point) const {
    // Counts from where the drag began, not from the last event, so errors do not pile up and the
    // finger keeps its spot.
    Vector2 now = content->AnchoredPosition(), position = contentStart + (point - dragStart);
    for (int axis : {0, 1})
        if (!Scrolls(axis)) position[axis] = now[axis];
    // Excess measures from where the content stands now, hence the difference. The position is
    // first cut at the edge, then let out again by what the rubber gives.
    Vector2 back = Excess(position - now);
    position += back;
    if (isElastic)
        for (int axis : {0, 1}) position[axis] -= Give(back[axis], Viewport().Size()[axis]);
    return position;
}

void ScrollView::MoveTo(Vector2 position) {
    Vector2 before = content->AnchoredPosition();
    for (int axis : {0, 1})
        if (!Scrolls(axis)) position[axis] = before[axis];
    // Subscribers hear of real changes only.
    if (position == before) return;
    content->SetAnchoredPosition(position);
    if (moved.HasSubscribers()) moved.Push(NormalizedPosition());
}

}  // namespace Engine
