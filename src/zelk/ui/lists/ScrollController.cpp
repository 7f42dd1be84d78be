/*
 * Moves a ring of reused cells under a scroll position that counts in items rather than pixels, so
 * 2.5 lies midway between items 2 and 3. Drags, inertia, elastic return, snapping and timed
 * scrolls set it through MoveTo, which leads to UpdatePosition and on to UpdateCells, where cells
 * are created, released and placed with the owner's callbacks. In each frame OnUpdate lets an
 * automatic scroll go first, and inertia works only if there is none and no finger holds the list.
 * ScrollTo reports the selection as it sets out, not on arrival, while the near selection follows
 * the item closest to the middle.
 */
#include "zelk/ui/lists/ScrollController.h"

#include <cmath>

#include "engine/base/Time.h"
#include "engine/input/Input.h"
#include "engine/math/Spring.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/core/numbers/MathUtil.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/lists/ListIndexedGameObject.h"

namespace Zelk {

using MathUtil::Approximately;

const Type<ScrollController::Snap> ScrollController::Snap::type{
    "Zelk::ScrollControllerSnap",
    {{"Enable", &Snap::Enable},
     {"VelocityThreshold", &Snap::VelocityThreshold},
     {"Duration", &Snap::Duration},
     {"Easing", &Snap::Easing},
     {"OneStop", &Snap::OneStop}}};

const Type<ScrollController> ScrollController::type{
    "Zelk::ScrollController",
    UiComponent::type,
    {{"viewport", &ScrollController::viewport, Bind{"%Viewport"}},
     {"content", &ScrollController::content, Bind{"%Viewport%Content"}},
     {"direction", &ScrollController::direction},
     {"movementType", &ScrollController::movementType},
     {"inertia", &ScrollController::inertia},
     {"elasticity", &ScrollController::elasticity},
     {"scrollSensitivity", &ScrollController::scrollSensitivity},
     {"decelerationRate", &ScrollController::decelerationRate},
     {"showCount", &ScrollController::showCount},
     {"loop", &ScrollController::loop},
     {"snap", &ScrollController::snap},
     {"autoScrollBetween", &ScrollController::autoScrollBetween},
     {"adjustOrder", &ScrollController::adjustOrder}}};

namespace {

/// Halves go to the even neighbour.
int Round(float position) { return int(std::nearbyint(position)); }

}  // namespace

// Negative indexes count back from the end: with size 5, -1 gives 4 + 0 = 4 and -5 gives 4 - 4 =
// 0. The plain remainder would stay negative. Size 0 answers 0 instead of dividing by it.
int ScrollController::CircularIndex(int index, int size) {
    if (size <= 0) return 0;
    return index >= 0 ? index % size : size - 1 + (index + 1) % size;
}

// The same wrap for places between items: with size 5, -0.5 becomes 0.5 + 4 = 4.5.
float ScrollController::CircularPosition(float position, int size) {
    if (size <= 0) return 0;
    float length = float(size);
    return position >= 0 ? std::fmod(position, length) : std::fmod(position + 1, length) + length - 1;
}

bool ScrollController::IsScrolling() const {
    return Time::UnscaledNow() < autoScroll.startTime + double(autoScroll.duration);
}

Observable<ScrollController::Item> ScrollController::OnSelection() const {
    // Without ends a jump may lead to where nothing is.
    return selection.Stream().Where([](const Item& item) { return item.index >= 0; });
}
Observable<ScrollController::Item> ScrollController::OnNearSelection() const { return nearSelection; }

void ScrollController::SetOnCellPosition(CellPosition place) {
    onCellPosition = std::move(place);
    Refresh();
}

void ScrollController::SetCount(int count) {
    totalCount = std::max(count, 0);
    selectedIndex = 0;
    // On its way to where nothing is any more.
    if (autoScroll.isOn && CalculateOffset(autoScroll.end) != 0) autoScroll = {};
    Refresh();
    countChanged.Push(totalCount);
    if (totalCount > 0) selection.Push({0, CellOf(0)});
}

void ScrollController::SelectCell(int index, float duration) {
    if (index < 0 || index >= totalCount) return;
    UpdateSelection(index);
    ScrollTo(index, duration);
}

void ScrollController::ScrollTo(int index, float duration, Ease easing) {
    if (duration <= 0) return JumpTo(index);
    // In an endless list the end may lie outside the items: from 4 to item 0 of 5 it is 5, which
    // is wrapped again for the selection below.
    int end = CalculateDestinationIndex(index);
    autoScroll = {true, false, duration, easing, Time::UnscaledNow(), float(end)};
    autoScrollTime = velocity = 0;
    // Also the start from which StepAutoScroll mixes.
    dragStartScrollPosition = currentScrollPosition;
    UpdateSelection(Round(CircularPosition(float(end), totalCount)));
}

void ScrollController::JumpTo(int index) {
    autoScroll = {};
    autoScrollTime = velocity = 0;
    dragging = false;
    int end = CalculateDestinationIndex(index);
    // Moving comes first, so the cell of the new item can be there when the selection looks for
    // it.
    MoveTo(float(end));
    UpdateSelection(loop ? CircularIndex(end, totalCount) : end);
}

void ScrollController::Reselect() {
    if (!cells.empty()) selection.Push({selectedIndex, SelectedObject()});
}

// Whether the list still moves on its own after a finger: by inertia, a snap or an elastic return.
// A scroll asked for through ScrollTo does not count, so a touch during it may still be a click.
bool ScrollController::IsGliding() const {
    bool isLed = autoScroll.isOn && !autoScroll.isSnap && !autoScroll.isElastic;
    if (dragging || isLed) return false;
    // Whoever waits until it nearly stands means the item.
    constexpr float nearly = 0.05f;
    if (autoScroll.isElastic) return std::abs(CalculateOffset(currentScrollPosition)) > nearly;
    return autoScroll.isOn ? std::abs(autoScroll.end - currentScrollPosition) > nearly
                           : !Approximately(velocity, 0);
}

void ScrollController::OnDragPossible(PointerEvent& event) {
    autoScrollTime = 0;
    if (!IsGliding()) return;
    // The finger has caught it, and did not mean what happens to be there.
    event.isDragging = true;
    event.mayClick = false;
    velocity = 0;
    OnBeginDrag(event);
}

void ScrollController::OnBeginDrag(PointerEvent& event) {
    if (totalCount == 0 || !viewport ||
        !TryScreenToLocal(*viewport, event.position, event.pressCamera, pointerStart))
        return;
    finger = event.pointer;
    dragging = true;
    dragStartScrollPosition = currentScrollPosition;
    // With snapping and OneStop the first inertia step compares with this, so a drag that ended
    // nearer to another item snaps at once.
    prevRoundPosition = Round(currentScrollPosition);
    autoScroll = {};
    autoScrollTime = 0;
}

void ScrollController::OnDrag(PointerEvent& event) {
    Vector2 point;
    if (!dragging || event.pointer != finger || !viewport ||
        !TryScreenToLocal(*viewport, event.position, event.pressCamera, point))
        return;
    bool isHorizontal = direction == ScrollDirection::Horizontal;
    float length = isHorizontal ? viewport->Size().x : viewport->Size().y;
    if (length <= 0) return;
    // Measured from where the drag began, not step by step, so the pull can be damped anew each
    // time. With sensitivity 1 and three items shown, a full viewport's way moves three items.
    float way = (isHorizontal ? pointerStart.x - point.x : point.y - pointerStart.y) / length;
    float gain = scrollSensitivity * float(Shown());
    float position = dragStartScrollPosition + way * gain;
    float back = CalculateOffset(position);
    position += back;
    // The position is now at the edge; an elastic list goes some way beyond, ever less, and by no
    // more than the gain. With a gain of 3, pulling to -3 gives 3 * (1 - 1 / 1.55), so it stands
    // at about -1.06.
    if (!loop && movementType == MovementType::Elastic && back != 0 && gain > 0)
        position -= std::copysign(gain * (1 - 1 / (std::abs(back) * 0.55f / gain + 1)), back);
    MoveTo(position);
}

void ScrollController::OnEndDrag(PointerEvent& event) {
    if (event.pointer == finger) dragging = false;
}

void ScrollController::OnDestroy() {
    selection.Complete();
    nearSelection.Complete();
}

void ScrollController::OnUpdate() {
    float seconds = Time::UnscaledDelta();
    if (totalCount == 0 || seconds <= 0) return;
    // In another window the places are elsewhere.
    if (viewport && std::exchange(viewSize, viewport->Size()) != viewport->Size())
        UpdatePosition(currentScrollPosition, false);
    float back = CalculateOffset(currentScrollPosition);
    if (autoScroll.isOn)
        StepAutoScroll(back, seconds);
    else if (!dragging && !(Approximately(back, 0) && IsAtRest()))
        StepInertia(back, seconds);

    // Takes on a share of the finger's speed, so that one uneven frame does not decide the throw.
    if (!autoScroll.isOn && dragging && inertia)
        velocity += Clamp01(seconds * fingerGrip) *
                    ((currentScrollPosition - prevScrollPosition) / seconds - velocity);
    if (autoScrollBetween > 0 && !dragging && Input::Touches().empty()) {
        autoScrollTime += seconds;
        if (autoScrollTime > autoScrollBetween) ScrollTo(selectedIndex + 1, 0.2f);
    }
    // Last, since the finger's speed above is measured against the previous frame.
    prevScrollPosition = currentScrollPosition;
}

void ScrollController::StepAutoScroll(float back, float seconds) {
    // An elastic return has no set duration: the spring pulls to the edge until it is nearly
    // still, and then settles on a whole item in range.
    if (autoScroll.isElastic) {
        float position =
            SpringStep(currentScrollPosition, currentScrollPosition + back, velocity, elasticity, seconds);
        if (std::abs(velocity) < 0.01f) {
            position = float(std::clamp(Round(position), 0, totalCount - 1));
            velocity = 0;
            autoScroll = {};
        }
        return MoveTo(position);
    }
    float part = Clamp01(float((Time::UnscaledNow() - autoScroll.startTime) / double(autoScroll.duration)));
    float position = Mix(dragStartScrollPosition, autoScroll.end, Eased(autoScroll.easing, part));
    // Cleared before the move, as the owner's callbacks may begin another scroll, which must not
    // be wiped out.
    if (Approximately(part, 1)) autoScroll = {};
    MoveTo(position);
}

bool ScrollController::IsAtRest() const {
    if (!Approximately(velocity, 0)) return false;
    // A finger that has rested, or that left unseen, leaves it between two items.
    bool mayStayThere = !inertia || !snap.Enable;
    return mayStayThere || Approximately(currentScrollPosition, std::round(currentScrollPosition));
}

void ScrollController::StepInertia(float back, float seconds) {
    float position = currentScrollPosition;
    if (movementType == MovementType::Clamped && !Approximately(back, 0)) {
        // There are fewer items than there were.
        velocity = 0;
        UpdateSelection(Round(position + back));
        return MoveTo(position + back);
    }
    if (movementType == MovementType::Elastic && !Approximately(back, 0)) {
        autoScroll = {.isOn = true, .isElastic = true};
        autoScrollTime = 0;
        UpdateSelection(std::clamp(Round(position), 0, totalCount - 1));
    } else if (inertia) {
        // The rate is the share of speed left after one second, whatever the frame rate: with
        // 0.25, half a second turns 4 into 2.
        float speed = velocity * std::pow(decelerationRate, seconds);
        if (std::abs(speed) < 0.001f) speed = 0;
        velocity = speed;
        int nearest = Round(position);
        bool hasPassedOne = snap.OneStop && std::exchange(prevRoundPosition, nearest) != nearest;
        if (snap.Enable && (hasPassedOne || std::abs(speed) < snap.VelocityThreshold)) {
            SnapToNearest();
            if (!autoScroll.isOn) return;
            // It does not stand still for a frame in between.
            autoScroll.startTime -= double(seconds);
            return StepAutoScroll(back, seconds);
        }
        position += speed * seconds;
    } else {
        velocity = 0;
    }
    if (Approximately(velocity, 0)) return;
    if (movementType == MovementType::Clamped) {
        position += CalculateOffset(position);
        if (Approximately(position, 0) || Approximately(position, float(totalCount - 1))) {
            velocity = 0;
            UpdateSelection(Round(position));
        }
    }
    MoveTo(position);
}

int ScrollController::RestingIndex() const { return Round(currentScrollPosition); }

void ScrollController::SnapToNearest() {
    ScrollTo(RestingIndex(), snap.Duration, snap.Easing);
    // Set afterwards, since ScrollTo writes the whole state anew; a jump leaves it off. IsGliding
    // needs it to tell a snap from a scroll that was asked for.
    autoScroll.isSnap = autoScroll.isOn;
}

Ref<SceneObject> ScrollController::CellOf(int index) const {
    // In an endless carousel the ring's slots and the items may run apart, so the cells themselves are asked.
    for (const Ref<SceneObject>& cell : cells)
        if (cell && GetListIndex(cell) == index) return cell;
    return nullptr;
}

// What has to be added to come back among the items: with 5 of them, -0.5 gives 0.5, 5 gives -1,
// and 2 gives 0.
float ScrollController::CalculateOffset(float position) const {
    if (movementType == MovementType::Unrestricted || totalCount == 0) return 0;
    if (position < 0) return -position;
    return std::min(float(totalCount - 1) - position, 0.f);
}

int ScrollController::CalculateClosestIndex(int index) const {
    if (!loop) return index;
    float count = float(totalCount);
    float way =
        CircularPosition(float(index), totalCount) - CircularPosition(currentScrollPosition, totalCount);
    // The shorter way round: with 5 items, from 4 to item 0 the difference is -4, more than half,
    // so it becomes 1 and the answer is 5, one step ahead instead of four back.
    if (std::abs(way) > count * 0.5f) way = (way <= 0 ? 1.f : -1.f) * (count - std::abs(way));
    return Round(currentScrollPosition + way);
}

int ScrollController::CalculateDestinationIndex(int index) const {
    if (movementType == MovementType::Unrestricted) return CalculateClosestIndex(index);
    // In this order an empty list gives 0; std::clamp must not be given a lower bound above the
    // upper one.
    return std::max(std::min(index, totalCount - 1), 0);
}

void ScrollController::MoveTo(float position) {
    if (const Ref<FramerateManager>& manager = FramerateManager::Instance())
        manager->OneShotUpper(float(FramerateManager::MaxRefreshRate()));
    UpdatePosition(position, false);
}

void ScrollController::UpdatePosition(float position, bool forceRefresh) {
    if (!viewport || !content) BindProperties(this, {.overwrite = false});
    currentScrollPosition = position;
    // Puts the current position at the middle, 0.5 of the viewport. With 3 shown and position 2,
    // start is 0.5, the first index 1 at 0.5 / 3 = 0.17, and 2.5 rounded up makes three cells at
    // 0.17, 0.5 and 0.83.
    float count = float(Shown());
    float start = position - count * 0.5f;
    float firstIndex = std::ceil(start);
    float firstPosition = (firstIndex - start) / count;
    if (firstPosition + float(cells.size()) / count < 1)
        cells.resize(std::size_t(std::ceil((1 - firstPosition) * count)));
    UpdateCells(firstPosition, int(firstIndex), forceRefresh);
}

void ScrollController::UpdateCells(float firstPosition, int firstIndex, bool force) {
    int nearest = -1;
    float least = std::numeric_limits<float>::max();
    int slots = int(cells.size());
    // The owner may begin another update, which then has done all.
    int update = ++updates;
    for (int i = 0; i < slots; i++) {
        int index = firstIndex + i;
        // The slot follows from the index before wrapping, so an item keeps its cell while the
        // list moves: with 4 slots item 6 stays in slot 2, whichever comes first.
        std::size_t slot = std::size_t(CircularIndex(index, slots));
        Ref<SceneObject> cell = cells[slot];
        if (loop) index = CircularIndex(index, totalCount);
        float position = float(i) / float(Shown()) + firstPosition;
        bool isShown = index >= 0 && index < totalCount && position <= 1;
        if (!isShown || force || !cell || !cell->IsActive() || GetListIndex(cell) != index) {
            // Emptied before the owner is told, so an update begun in the callback does not
            // release the same cell again.
            cells[slot] = nullptr;
            if (cell && onCellRelease) onCellRelease(GetListIndex(cell), cell);
            if (update != updates) return;
            if (!isShown || !onCellCreate) continue;
            cell = onCellCreate(index, content);
            if (update != updates) {
                // This cell is in no slot yet, so no later update would find it.
                if (cell && onCellRelease) onCellRelease(index, cell);
                return;
            }
            if (!cell) continue;
            cells[slot] = cell;
            SetListIndex(cell, index);
            cell->SetActive(true);
        }
        if (adjustOrder) {
            Ref<Transform> parent = cell->GetTransform()->Parent();
            int count = parent ? parent->ChildCount() : 1;
            // Cells nearer the middle become later siblings: among 5, a cell at 0.48 gets index 4,
            // one at 0 gets 4 - 2 = 2, and one past 0.9 goes first.
            cell->GetTransform()->SetSiblingIndex(
                position > 0.9f ? 0 : count - 1 - int(std::abs(0.48f - position) * float(count)));
        }
        Place(index, cell, position);
        if (update != updates) return;
        if (float distance = std::abs(position - 0.5f); distance < least) {
            least = distance;
            nearest = index;
        }
    }
    if (nearest < 0 || nearest == prevNear) return;
    prevNear = nearest;
    nearSelection.Push({nearest, CellOf(nearest)});
}

void ScrollController::Place(int index, const Ref<SceneObject>& cell, float position) const {
    if (!viewport) return;
    if (onCellPosition)
        onCellPosition(index, cell, position, *viewport);
    else
        PlaceCell(cell, position, *viewport);
}

// Spreads cells over the width of a horizontal list, 0 at the left edge and 1 at the right. In an
// area that begins at -150 and is 300 wide, 0.5 gives 0.
void ScrollController::PlaceCell(const Ref<SceneObject>& cell, float position,
                                 const RectTransform& view) const {
    if (direction == ScrollDirection::Vertical) return;
    Rect area = view.Rect();
    if (auto* rect = dynamic_cast<RectTransform*>(cell->GetTransform().Get()))
        rect->SetAnchoredPosition({area.x + area.width * Clamp01(position), area.Center().y});
}

// Told even if the index is the same as before; the cell is null when the item has none at
// present.
void ScrollController::UpdateSelection(int index) {
    if (totalCount == 0) return;
    selectedIndex = index;
    selection.Push({index, CellOf(index)});
}

}  // namespace Zelk
