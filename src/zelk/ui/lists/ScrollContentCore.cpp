/*
 * Lays out a long list in one pass and then shows only those children that touch the viewport.
 * Arrange rebuilds the entries through PlaceChildren; Step, which runs after each layout and in
 * each late update, reads how far the content has moved and searches the entries for those in
 * view. Entries are thrown away with each layout, so a component on each child carries its shown
 * state over to the next one. Scroll velocity and two check flags tell later steps what has to be
 * looked at again.
 */
#include "zelk/ui/lists/ScrollContentCore.h"

#include <cmath>
#include <ranges>

#include "engine/base/Time.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/controls/ScrollView.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/lists/IScrollElement.h"

template <>
inline const Engine::EnumerationNames<Engine::Axis> Engine::enumerationNames<Engine::Axis>{
    {{"Horizontal", Engine::Axis::Horizontal}, {"Vertical", Engine::Axis::Vertical}}};

namespace Zelk {

class ScrollContentCore::Item final : public Component {
public:
    static const Type<Item> type;

    RectTransform& GetRect() const { return static_cast<RectTransform&>(*GetTransform()); }
    // The state is written before the element hears of it, so a call made from within its callback
    // works on the new state. If that inner call hides a child just being shown, the element hears
    // true, false, and false again: the last word agrees with isShown.
    void SetVisible(bool visible) {
        isShown = visible;
        isInitialized = true;
        if (!visible) tween.Kill();
        Ref<IScrollElement> element = GetSceneObject()->TryGetComponent<IScrollElement>();
        if (element) element->SetVisible(visible);
        // What has just appeared may have emptied the list.
        if (element && isShown != visible) element->SetVisible(isShown);
    }
    void Put(Vector2 position) {
        tween.Kill();
        if (GetRect().AnchoredPosition() != position) GetRect().SetAnchoredPosition(position);
    }
    void GlideTo(Vector2 position) {
        // While the list scrolls this is asked for again and again. Starting the 0.2 seconds over
        // each time would keep the child from arriving.
        if (tween.IsPlaying() && target == position) return;
        tween.Kill();
        target = position;
        tween = Tween::To(&GetRect(), &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition,
                          position, 0.2f)
                    .SetUnscaled()
                    .EndWith(this);
    }

    int index = 0;
    bool isShown = false;
    bool isInitialized = false;  // It has been shown or hidden once.

private:
    Tween tween;
    Vector2 target;
};
const Type<ScrollContentCore::Item> ScrollContentCore::Item::type{"Zelk::ScrollContentItem", Component::type};

// Late, so that the scroll view has moved the content by then.
const Type<ScrollContentCore> ScrollContentCore::type{
    "Zelk::ScrollContentCore",
    LayoutGroup::type,
    {{"scrollAxis", &ScrollContentCore::scrollAxis}, {"anim", &ScrollContentCore::anim}},
    {.order = 100}};
const Type<ScrollListLayoutGroup> ScrollListLayoutGroup::type{
    "Zelk::ScrollListLayoutGroup",
    ScrollContentCore::type,
    {{"expand", &ScrollListLayoutGroup::expand}, {"spacing", &ScrollListLayoutGroup::spacing}}};

// With five frames the action runs six times: at once, and after each of five late updates.
Task<> ScrollContentCore::UpdateFrames(int frames, Function<void()> action) {
    action();
    for (int i = 0; i < frames; i++) {
        co_await WaitAfterLateUpdate();
        action();
    }
}

void ScrollContentCore::SetVerticalScrollForce(const Ref<ScrollView>& view, float position) {
    if (!view) return;
    // A normalized position is a share of the scrollable length, so one set while the content
    // still grows soon points elsewhere; hence the repeats. The x part is read anew each time and
    // kept.
    StartTaskEndingWith(view, [view, position] {
        return UpdateFrames(5, [view, position] {
            if (view) view->SetNormalizedPosition({view->NormalizedPosition().x, position});
        });
    });
}

ObjectList ScrollContentCore::VisibleChildren() const {
    ObjectList children = ListPool<Ref<SceneObject>>::Rent();
    for (const Ref<Item>& item : visibles)
        if (item) children->push_back(item->GetSceneObject());
    return children;
}

// Intersects the spans of the shown entries, beginning with 0 to size. Spans 0 to 100 and 110 to
// 210 with size 500 give 110 and 100, so the first number may be the larger. With nothing shown
// the answer is 0 and size.
std::pair<float, float> ScrollContentCore::Range2(float size) const {
    float lower = 0, upper = size;
    for (const Entry& entry : contents) {
        if (!entry.item || !entry.item->isShown) continue;
        lower = std::max(lower, entry.lower);
        upper = std::min(upper, entry.upper);
    }
    return {lower, upper};
}

void ScrollContentCore::Relayout() {
    // With the counter at 10 the goal is 12. The Step below makes it 11 and hides the content; the
    // next one makes it 12 and shows it.
    willRedraw = updateCounter + 2;
    Step();
}

void ScrollContentCore::RemoveContents() {
    bool wasActive = GetSceneObject()->IsActive();
    GetSceneObject()->SetActive(false);
    Clear();
    GetSceneObject()->SetActive(wasActive);
    Relayout();
}

void ScrollContentCore::OnCreate() { Start(); }
void ScrollContentCore::OnDestroy() { Clear(); }

void ScrollContentCore::Start() {
    RectTransform& rect = GetRect();
    scrollRect = GetSceneObject()->TryGetComponentInParents<ScrollView>(true);
    if (scrollRect) {
        scrollRect->SetScrollsHorizontally(!IsVerticalScroll());
        scrollRect->SetScrollsVertically(IsVerticalScroll());
    }
    // A strip along the edge where the list begins.
    rect.SetPivot(IsVerticalScroll() ? Vector2{0, 1} : Vector2{0, 0});
    rect.SetAnchorMin(IsVerticalScroll() ? Vector2{0, 1} : Vector2{0, 0});
    rect.SetAnchorMax(IsVerticalScroll() ? Vector2{1, 1} : Vector2{0, 1});
    RequireComponent<CanvasGroup>(this)->SetAlpha(0);
    if (const Ref<FramerateManager>& manager = FramerateManager::Instance())
        move = manager->RegisterUpper()->BindTo(GetSceneObject());
}

void ScrollContentCore::Clear() {
    visibles.clear();
    // The entries are taken out before anyone is told, so a callback that asks meets an empty
    // list, and the loop runs over a vector nobody else can change.
    for (const Entry& entry : std::exchange(contents, {}))
        if (entry.item) entry.item->SetVisible(false);
    isPositionKnown = false;
    prevScrollVel = 0;
    if (Ref<CanvasGroup> group = GetSceneObject()->TryGetComponent<CanvasGroup>()) group->SetAlpha(0);
}

void ScrollContentCore::Measure(Axis axis) {
    LayoutGroup::Measure(axis);
    SetWish(axis, axis == scrollAxis ? SizeWish{contentSize, contentSize} : SizeWish());
}

void ScrollContentCore::Arrange(Axis axis) {
    if (axis == Axis::Horizontal) return;
    contents.clear();
    addedContents.clear();
    std::erase(visibles, nullptr);
    childCount = GetTransform()->ChildCount();
    float length = PlaceChildren();
    float lowest = length;
    // From the back, the smallest start so far: starts of 0, 100, 50 and 200 give 0, 50, 50 and
    // 200. SetVisibleChildren stops at the first entry whose value lies beyond the view, which the
    // starts alone would not allow.
    for (Entry& entry : std::views::reverse(contents)) entry.lowest = lowest = std::min(lowest, entry.lower);
    SetContentSize(length + Direction().GetDir0(Padding()) + Direction().GetDir1(Padding()));
    visibleCheck = isPlacingAll = true;
    Step();
}

void ScrollContentCore::SetTopLeftSize(RectTransform& child, Vector2 size) {
    constexpr Vector2 topLeft{0, 1};
    if (child.AnchorMin() != topLeft) child.SetAnchorMin(topLeft);
    if (child.AnchorMax() != topLeft) child.SetAnchorMax(topLeft);
    if (child.SizeDelta() != size) child.SetSizeDelta(size);
}

void ScrollContentCore::PlaceAt(RectTransform& child, float lower, float across, float upper, float shift) {
    Ref<Item> item = child.GetSceneObject()->TryGetComponent<Item>();
    if (!item) item = child.GetSceneObject()->AddComponent<Item>();
    item->index = Count();
    if (!item->isInitialized) addedContents.push_back(item);
    Vector2 corner = Direction().NewVec(lower + shift + Direction().GetDir0(Padding()), across);
    Vector2 size = child.Size(), pivot = child.Pivot();
    // Corners count downwards from the top, anchored positions upwards and to the pivot. A child
    // of 100 by 40 with a central pivot and its corner at 10, 60 gets 60, -80.
    contents.push_back(
        {item, lower, upper, {corner.x + size.x * pivot.x, -(corner.y + size.y * (1 - pivot.y))}});
}

void ScrollContentCore::SetContentSize(float size) {
    if (std::abs(size - contentSize) <= 1e-6f * std::max(size, contentSize)) return;
    contentSize = size;
    scrollCheck = true;
    // It grows at its far end: what is in view stays where it is.
    GetRect().SetSizeDelta(Direction().NewVec(size, Direction().GetCrs(GetRect().SizeDelta())));
}

void ScrollContentCore::OnLateUpdate() {
    // Nobody tells of children that are destroyed.
    if (GetTransform()->ChildCount() != childCount) Mark();
    Step();
    if (std::exchange(scrollCheck, false) && scrollRect) {
        bool isLonger = ViewLength() < contentSize;
        scrollRect->SetEnabled(isLonger);
        if (!isLonger) GetRect().SetAnchoredPosition({});
    }
    // Newcomers that no step has shown are told once that they are hidden; until then they have
    // heard nothing.
    for (const Ref<Item>& item : std::exchange(addedContents, {}))
        if (item && !item->isInitialized) item->SetVisible(false);
}

// UpdateScroll has to come before UpdateVisibleChildren, which works with its position, velocity
// and view length. The velocity is the way covered since the previous step, not per second.
void ScrollContentCore::Step() {
    UpdateFramerate();
    UpdateCounter();
    UpdateScroll();
    UpdateVisibleChildren();
}

void ScrollContentCore::UpdateFramerate() {
    if (!move) return;
    bool isMoving = Time::UnscaledNow() < lastTransitionTime || std::abs(prevScrollVel) > 0.1f;
    move->SetEnabled(!contents.empty() && isMoving);
}

void ScrollContentCore::UpdateCounter() {
    updateCounter++;
    // Until the goal each step asks for another layout and keeps the content transparent; the step
    // that reaches it makes it opaque, and later ones stop here.
    if (updateCounter > willRedraw) return;
    if (Ref<CanvasGroup> group = GetSceneObject()->TryGetComponent<CanvasGroup>())
        group->SetAlpha(updateCounter < willRedraw ? 0 : 1);
    Mark();
}

void ScrollContentCore::UpdateScroll() {
    float position = Direction().GetDir(GetRect().AnchoredPosition());
    prevScrollVel = isPositionKnown ? position - prevScrollPos : 0;
    prevScrollPos = position;
    isPositionKnown = true;
    // A larger window shows more.
    if (float length = ViewLength(); length != viewLength) {
        viewLength = length;
        visibleCheck = scrollCheck = true;
    }
}

float ScrollContentCore::ViewLength() const {
    auto* view = dynamic_cast<const RectTransform*>(GetTransform()->Parent().Get());
    return view ? Direction().GetDir(view->Size()) : 0;
}

void ScrollContentCore::UpdateVisibleChildren() {
    // While callbacks run, the first test ends it before the flag is taken, so the check stays due
    // for a later step.
    if (isShowing || (!std::exchange(visibleCheck, false) && !IsScrolling())) return;
    if (contents.empty()) return SetVisibleChildren(0, 0);
    float scrolled = std::max(Direction().GetSign() * prevScrollPos, 0.f);
    // Pulling beyond either end counts as standing at that end. With padding 10, content 1000 and
    // view 300, a scroll of 750 is cut to 700, and an entry's place in the view is its start minus
    // 690.
    float offset = Direction().GetDir0(Padding()) - std::min(scrolled, contentSize - viewLength);
    auto isBefore = [offset](const Entry& entry) { return entry.upper + offset < 0; };
    // A binary search, so the entries that end before the view must all stand at the front.
    auto first = int(std::ranges::partition_point(contents, isBefore) - contents.begin());
    if (IsInView(first, offset)) SetVisibleChildren(first, offset);
}

bool ScrollContentCore::IsInView(int index, float offset) const {
    if (index < 0 || index >= Count()) return false;
    const Entry& entry = contents[std::size_t(index)];
    return entry.upper + offset >= 0 && entry.lower + offset <= viewLength;
}

void ScrollContentCore::SetVisibleChildren(int first, float offset) {
    // Whoever is shown or hidden may do anything, also with this list: it is read anew after each of them,
    // and what they change is looked at in the next frame.
    struct Showing {
        explicit Showing(bool& flag) : flag(flag) { flag = true; }
        ~Showing() { flag = false; }
        bool& flag;
    } showing(isShowing);
    // An index alone will not do: after a new layout another child may stand there.
    auto isAmongThem = [&](const Item& item) {
        return IsInView(item.index, offset) && contents[std::size_t(item.index)].item == &item;
    };

    // First of all: what they give back, others can use.
    auto before = ListPool<Ref<Item>>::Rent();
    before->swap(visibles);
    for (const Ref<Item>& item : before) {
        if (!item || !item->isShown || isAmongThem(*item)) continue;
        item->SetVisible(false);
        if (item && item->index < Count() && contents[std::size_t(item->index)].item == item)
            item->Put(contents[std::size_t(item->index)].position);
    }
    if (std::exchange(isPlacingAll, false))
        for (const Entry& entry : contents)
            if (entry.item && !isAmongThem(*entry.item)) entry.item->Put(entry.position);

    for (int i = first; i < Count(); i++) {
        // A copy, since showing the child may rebuild the entries and leave a reference hanging.
        Entry entry = contents[std::size_t(i)];
        if (entry.lowest + offset > viewLength) break;
        if (!entry.item || !IsInView(i, offset)) continue;
        if (!entry.item->isShown) {
            entry.item->SetVisible(true);
            if (!entry.item || !entry.item->isShown) continue;
            // It starts beside its place, and the glide below brings it in; without an animation
            // the offset is zero and the glide is skipped.
            entry.item->Put(entry.position + EntryOffset());
        }
        visibles.push_back(entry.item);
        if (Length(entry.item->GetRect().AnchoredPosition() - entry.position) <= 0.01f) continue;
        entry.item->GlideTo(entry.position);
        // Longer than the glide's 0.2 seconds, so UpdateFramerate keeps the token on until it has
        // arrived.
        lastTransitionTime = Time::UnscaledNow() + 0.5;
    }
}

Vector2 ScrollContentCore::EntryOffset() const {
    if (anim == Anim::None) return {};
    const auto& view = static_cast<const RectTransform&>(*GetTransform()->Parent());
    float along = Direction().GetDir(view.Size()), across = Direction().GetCrs(view.Size());
    // Standing still counts like a positive velocity. In a view 500 long Slide starts the child at
    // -100 along the axis, or at 100 when the velocity is -0.001 or less.
    float sign = prevScrollVel <= -0.001f ? -1 : 1;
    if (anim == Anim::Slide) return Direction().NewVec(-0.2f * along * sign, 0);
    if (anim == Anim::CrossSlide) return Direction().NewVec(0, -0.2f * across * sign);
    auto& random = Xor128::Instance();
    return Direction().NewVec(-along * RandExt::Range(random, 0.f, 0.2f) * sign,
                              across * RandExt::Range(random, -0.2f, 0.2f));
}

void ScrollListLayoutGroup::SetSpacing(float newSpacing) {
    spacing = newSpacing;
    Mark();
}

float ScrollListLayoutGroup::PlaceChildren() {
    ScrollDirectionOp direction = Direction();
    float room = Room(direction.CrossAxis()), end = 0;
    for (const Ref<RectTransform>& child : Children()) {
        Vector2 size = child->Size();
        if (expand) size = direction.NewVec(direction.GetDir(size), room);
        SetTopLeftSize(*child, size);
        // Lengths 40 and 60 with spacing 10 give 0 to 40 and 50 to 110, and the answer is 110: no
        // spacing before the first or after the last.
        float start = Count() > 0 ? end + spacing : 0;
        end = start + direction.GetDir(size);
        PlaceAt(*child, start, StartOffset(direction.CrossAxis(), direction.GetCrs(size)), end);
    }
    return end;
}

}  // namespace Zelk
