/*
 * Keeps a list of marked rectangles and turns it into layout passes. RebuildMarked climbs from
 * each mark to the outermost object whose arrangement depends on it, drops repeats and calls
 * Rebuild on the rest. Rebuild finishes one axis before it starts the other: Measure works from
 * the leaves up, then Arrange from the top down, so vertical wishes can build on widths that are
 * already set. WishOf merges what several components on one object ask for.
 */
#include "engine/ui/Layout.h"

#include <algorithm>

#include "engine/scene/Transform.h"
#include "engine/scene/detail/Guard.h"
#include "engine/ui/detail/ForEachActive.h"

namespace Engine {

using Detail::ForEachActive, Detail::HasActive;

namespace {

std::vector<Ref<Transform>>& Marks() {
    static std::vector<Ref<Transform>> marks;
    return marks;
}

bool ArrangesChildren(const SceneObject& object) {
    bool does = false;
    ForEachActive<LayoutController>(object, [&](LayoutController& each) { does |= each.ArrangesChildren(); });
    return does;
}

/// Calls a step of the layout for the object's components of that kind. One that fails does not keep the
/// others from theirs.
template <class T, class Action>
bool Run(const SceneObject& object, const char* name, Action action) {
    // LayoutItem and LayoutController do not derive from Component, so the cast goes across the
    // object and throws for a part that is no Component. The result is passed on because Arrange
    // ends its descent by it.
    return ForEachActive<T>(
        object, [&](T& part) { Detail::Guard(dynamic_cast<Component&>(part), name, [&] { action(part); }); });
}

/// The outermost object whose arrangement depends on this one; null when it is not arranged.
Ref<Transform> TopOf(const Ref<Transform>& rect) {
    Ref<Transform> top = rect;
    while (top->Parent() && ArrangesChildren(*top->Parent()->GetSceneObject())) top = top->Parent();
    // Without a climb, the object counts only when it has an active controller itself. For a text
    // in a row in a column, the column is returned if both arrange their children.
    bool isArranged = top != rect || HasActive<LayoutController>(*rect->GetSceneObject());
    return isArranged ? top : nullptr;
}

void Measure(const Ref<Transform>& rect, Axis axis) {
    const SceneObject& object = *rect->GetSceneObject();
    if (!object.IsActiveInHierarchy()) return;
    if (!HasActive<LayoutItem>(object) && !HasActive<LayoutController>(object)) return;
    // Children go first, so that an item can build on what theirs have found out.
    for (int i = 0; i < rect->ChildCount(); i++) Measure(rect->Child(i), axis);
    Run<LayoutItem>(object, "Measure", [&](LayoutItem& item) { item.Measure(axis); });
}

void Arrange(const Ref<Transform>& rect, Axis axis) {
    const SceneObject& object = *rect->GetSceneObject();
    if (!object.IsActiveInHierarchy()) return;
    bool isPart = false;
    // Two rounds, so that a controller that changes its own rectangle is done before another
    // divides that among the children.
    for (bool children : {false, true})
        isPart |= Run<LayoutController>(object, "Arrange", [&](LayoutController& controller) {
            if (controller.ArrangesChildren() == children) controller.Arrange(axis);
        });
    if (!isPart) return;
    // It may have gone meanwhile.
    for (int i = 0; rect && i < rect->ChildCount(); i++) Arrange(rect->Child(i), axis);
}

}  // namespace

void Layout::Mark(const Ref<Transform>& rect) {
    // Only a repeat of the latest mark is dropped here: A, B, A stays three entries, and
    // RebuildMarked removes repeated tops later.
    if (Marks().empty() || Marks().back() != rect) Marks().push_back(rect);
}

void Layout::MarkWithoutChild(const Ref<Transform>& rect) {
    if (ArrangesChildren(*rect->GetSceneObject())) Mark(rect);
}

bool Layout::IsAnyMarked() { return !Marks().empty(); }
void Layout::ForgetMarks() { Marks().clear(); }

void Layout::Rebuild(const Ref<Transform>& rect) {
    for (Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        // Controllers run in the horizontal round and may have removed it before the vertical one.
        if (!rect) return;
        Measure(rect, axis);
        Arrange(rect, axis);
    }
}

void Layout::RebuildMarked() {
    std::vector<Ref<Transform>> tops;
    // The list is swapped for an empty one first, so marks set during a rebuild cannot disturb
    // this loop.
    for (const Ref<Transform>& mark : std::exchange(Marks(), {})) {
        if (!mark) continue;
        Ref<Transform> top = TopOf(mark);
        if (top && std::ranges::find(tops, top) == tops.end()) tops.push_back(top);
    }
    for (const Ref<Transform>& top : tops) Rebuild(top);
}

SizeWish Layout::WishOf(const SceneObject& object, Axis axis) {
    struct Heard {
        float value = 0;
        int priority = -1 << 30;
        // Wishes of 50 at priority 0, 30 at 1 and 40 at 1 give 50, then 30, then 40. Each of the
        // three sizes keeps its own priority, so they may come from different components.
        void Hear(float other, int itsPriority) {
            if (other < 0 || itsPriority < priority) return;
            value = itsPriority > priority ? other : std::max(value, other);
            priority = itsPriority;
        }
    } minimum, preferred, flexible;
    ForEachActive<LayoutItem>(object, [&](LayoutItem& item) {
        SizeWish wish = item.Wish(axis);
        int priority = item.LayoutPriority();
        minimum.Hear(wish.minimum, priority);
        preferred.Hear(wish.preferred, priority);
        flexible.Hear(wish.flexible, priority);
    });
    // The preferred size is never below the minimum: 80 and 50 become 80 and 80.
    return {minimum.value, std::max(minimum.value, preferred.value), flexible.value};
}

}  // namespace Engine
