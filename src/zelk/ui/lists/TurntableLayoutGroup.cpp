/*
 * Fans children out around a selection and turns them by drags and clicks; a second, simpler
 * layout spreads active children over a circle. The turning ring has one state, the angle offset,
 * in which all children are evenly apart; placing them squeezes that ring into the arc. A drag
 * sets the speed and drops a clicked target, a click sets only the target. The update moves the
 * offset by either until SetIndex puts it exactly on a child, clears both and tells the listeners.
 * A layout pass ends in SetIndex too, so it stops a spin.
 */
#include "zelk/ui/lists/TurntableLayoutGroup.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/RectTransform.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

const Type<TurntableLayoutGroup> TurntableLayoutGroup::type{
    "Zelk::TurntableLayoutGroup",
    UiComponent::type,
    {{"distance", &TurntableLayoutGroup::distance},
     {"selectedDistance", &TurntableLayoutGroup::selectedDistance},
     {"offset", &TurntableLayoutGroup::offset},
     {"speed", &TurntableLayoutGroup::speed},
     {"selectedIndex", &TurntableLayoutGroup::selectedIndex},
     {"targetAngle", &TurntableLayoutGroup::targetAngle},
     {"targetAngleRange", &TurntableLayoutGroup::targetAngleRange},
     {"minAngle", &TurntableLayoutGroup::minAngle},
     {"maxAngle", &TurntableLayoutGroup::maxAngle},
     {"onSelectedItem", &TurntableLayoutGroup::onSelectedItem}}};

const Type<SimpleCircleLayoutGroup> SimpleCircleLayoutGroup::type{
    "Zelk::SimpleCircleLayoutGroup",
    UiComponent::type,
    {{"radius", &SimpleCircleLayoutGroup::radius}, {"offsetAngle", &SimpleCircleLayoutGroup::offsetAngle}}};

namespace {

/// Slower than this the ring goes on at this speed until a child is at the selection.
constexpr float slowest = 2.5f;

// The result is above -180 and at most 180: 350 becomes -10, and -200 becomes 160.
float Wrapped(float angle) {
    angle -= std::floor(angle / 360) * 360;
    return angle > 180 ? angle - 360 : angle;
}

void PutAt(Transform& child, float radius, float angle) {
    if (auto* rect = dynamic_cast<RectTransform*>(&child))
        rect->SetAnchoredPosition({radius * std::cos(Radians(angle)), radius * std::sin(Radians(angle))});
}

}  // namespace

// The result is a minus b, folded once, which is enough while they differ by at most 540: 350 and
// 10 give 340, then -20.
float TurntableLayoutGroup::SubAngle(float a, float b) {
    float way = a - b;
    return way > 180 ? way - 360 : way < -180 ? way + 360 : way;
}

int TurntableLayoutGroup::Count() const { return GetTransform()->ChildCount(); }

// With 4 children the step is 90, so child 3 is selected at 45 and child 0 at 315. The half step
// puts each of these angles in the middle of a slice, which NearestIndex and the passing test in
// OnUpdate rely on. There must be a child, as the count divides.
float TurntableLayoutGroup::OffsetOf(int index) const {
    float step = 360 / float(Count());
    return step / 2 + step * float(Count() - 1 - index);
}

void TurntableLayoutGroup::SetIndex(int index) {
    if (Count() == 0) return;
    // All state is settled before the listeners hear of it, so one that asks for SelectedIndex
    // gets the new index.
    selectedIndex = index;
    speed = 0;
    offset = OffsetOf(index);
    selectTarget = -1;
    PlaceChildren();
    selected.Push(index);
    onSelectedItem.Run();
}

void TurntableLayoutGroup::SetAngle() {
    if (Count() == 0) return;
    SetIndex(NearestIndex());
}

int TurntableLayoutGroup::NearestIndex() const {
    // The reverse of OffsetOf: with 4 children an offset of 300 is in slice 3, which gives child
    // 0. The remainder is for exactly 360, which OnUpdate does not wrap.
    return Count() - 1 - int(offset / (360 / float(Count()))) % Count();
}

void TurntableLayoutGroup::OnEnable() { Layout::Mark(GetTransform()); }
void TurntableLayoutGroup::OnChildrenChanged() { Layout::Mark(GetTransform()); }

void TurntableLayoutGroup::Arrange(Axis axis) {
    if (axis == Axis::Horizontal || Count() == 0) return;
    SetIndex(std::clamp(selectedIndex, 0, Count() - 1));
    ListenToClicks();
}

void TurntableLayoutGroup::ListenToClicks() {
    std::erase(registeredEvents, nullptr);
    for (const Ref<SceneObject>& child : ChildrenListPool(this)) {
        // A child that leaves and comes back is still listed, so it gets no second subscription.
        // The handler therefore checks the parent, and reads the sibling index only at the click
        // because the order may have changed.
        if (std::ranges::find(registeredEvents, child) != registeredEvents.end()) continue;
        registeredEvents.push_back(child);
        RequireComponent<Button>(child)->OnClick().Subscribe(this, [this, child] {
            if (child->GetTransform()->Parent() == GetTransform())
                selectTarget = child->GetTransform()->SiblingIndex();
        });
    }
}

void TurntableLayoutGroup::PlaceChildren() {
    float count = float(Count()), step = 360 / count;
    // With the default angles, 4 children are 27.5 apart, 2 are held to 40 and 10 are raised to
    // 20. For 30 the step of 12 is the lower bound, so that they do not go round more than once.
    float least = std::min(step, minAngle), between = targetAngleRange / count;
    between = between < least ? least : std::min(between, maxAngle);
    for (int i = 0; i < Count(); i++) {
        // How far it is from the selection, on a ring on which all are evenly apart.
        float way = Wrapped(step * float(i) + offset + step / 2);
        // The high power keeps the selected distance close to the selection: the weight is 1 there
        // and about 0.004 on the opposite side.
        float weight = std::pow(1 - std::abs(way) / 360, 8.f);
        PutAt(*GetTransform()->Child(i), Mix(distance, selectedDistance, weight),
              targetAngle + between * way / step);
    }
}

void TurntableLayoutGroup::OnUpdate() {
    if (Count() == 0) return;
    if (selectTarget >= Count()) selectTarget = -1;
    if (speed == 0 && selectTarget < 0) {
        // Exact equality works because SetIndex stores the very value that OffsetOf returns.
        if (offset == OffsetOf(selectedIndex)) return;
        // A finger has stopped it between two of them.
        selectTarget = NearestIndex();
    }
    if (selectTarget >= 0) {
        float way = Wrapped(OffsetOf(selectTarget) - offset);
        if (std::abs(way) < 1) return SetIndex(selectTarget);
        // A tenth of the remaining way each frame slows the approach; the last degree is jumped by
        // SetIndex, since this alone would never quite arrive.
        speed = way * 0.1f;
    }
    offset += speed;
    if (offset > 360) offset -= 360;
    if (offset < 0) offset += 360;
    if (selectTarget < 0 && speed != 0 && std::abs(speed) < slowest) {
        float step = 360 / float(Count()), half = step / 2, at = std::fmod(offset + 360, step);
        // A child is at the selection when the offset is half a step into its slice. With a step
        // of 90 and a speed of -2, an offset of 44 was 46 before, so it has passed 45.
        bool hasPassed = speed < 0 ? half > at && half <= at - speed : half < at && half >= at - speed;
        if (hasPassed) return SetAngle();
        speed = std::copysign(slowest, speed);
    }
    speed *= 0.8f;
    PlaceChildren();
}

void TurntableLayoutGroup::OnDrag(PointerEvent& event) {
    Vector2 point;
    if (!TryScreenToLocal(GetRect(), event.position, event.pressCamera, point)) return;
    // Positive is counter-clockwise: up on the right half, down on the left, leftwards above the
    // middle and rightwards below it.
    speed = 0.5f * (event.delta.y * (point.x > 0 ? 1.f : -1.f) + event.delta.x * (point.y > 0 ? -1.f : 1.f));
    selectTarget = -1;
}

void SimpleCircleLayoutGroup::OnEnable() { Layout::Mark(GetTransform()); }
void SimpleCircleLayoutGroup::OnChildrenChanged() { Layout::Mark(GetTransform()); }

void SimpleCircleLayoutGroup::Arrange(Axis axis) {
    if (axis == Axis::Horizontal) return;
    auto isActive = [](const Transform* child) { return child->GetSceneObject()->IsActive(); };
    const std::vector<Transform*>& children = GetTransform()->Children();
    // Inactive children take no place, and the lower bound of 1 avoids a division by zero when
    // there are none.
    float step = 360 / float(std::max<std::ptrdiff_t>(std::ranges::count_if(children, isActive), 1));
    float angle = offsetAngle + 90;
    for (Transform* child : children) {
        if (!isActive(child)) continue;
        PutAt(*child, radius, angle);
        angle += step;
    }
}

}  // namespace Zelk
