/*
 * Finds out which objects of the user interface react to touches and whether a touch would really
 * reach them. An object stands for its nearest reacting ancestor, itself included, and a raycast
 * at a screen point is resolved in the same way, so comparing the two tells whether something else
 * lies on top. The lists of all such objects are kept in static storage and rebuilt at most once a
 * frame.
 */
#include "zelk/input/touch/ClickableUtil.h"

#include <unordered_set>

#include "engine/base/Time.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/EventTrigger.h"
#include "zelk/scene_objects/RectTransformExt.h"

namespace Zelk {
namespace {

// An EventTrigger decides by itself: without an entry for click or down the object does not count,
// and the handlers below are not asked.
bool ReactsToTouches(const SceneObject& object) {
    if (object.TryGetComponent<Selectable>()) return true;
    if (Ref<EventTrigger> trigger = object.TryGetComponent<EventTrigger>())
        return trigger->HasEntryFor(EventTrigger::Kind::PointerClick) ||
               trigger->HasEntryFor(EventTrigger::Kind::PointerDown);
    return object.TryGetComponent<PressHandler>() || object.TryGetComponent<ClickHandler>();
}

Ref<RectTransform> RectOf(const ObjectOrComponent& object) {
    return Ref<RectTransform>(object ? dynamic_cast<RectTransform*>(object->GetTransform().Get()) : nullptr);
}

}  // namespace

Ref<SceneObject> ClickableUtil::GetClickableInParent(const ObjectOrComponent& object) {
    if (!object) return nullptr;
    for (Ref<Transform> at = object->GetTransform(); at; at = at->Parent())
        if (ReactsToTouches(*at->GetSceneObject())) return at->GetSceneObject();
    return nullptr;
}

Ref<SceneObject> ClickableUtil::GetPointedClickable(Vector2 screenPoint) {
    return EventSystem::Current() ? GetClickableInParent(EventSystem::Raycast(screenPoint).object) : nullptr;
}

// Tries 13 places within the screen range and returns the first whose raycast leads to the same
// clickable. For a range from x = 100 to 300 the part 0.2 is tried at 140.
std::optional<Vector2> ClickableUtil::FindClickablePoint(const ObjectOrComponent& object) {
    // The middle comes first.
    constexpr Vector2 parts[] = {{0.5f, 0.5f},   {0.5f, 0.2f},   {0.5f, 0.8f},  {0.2f, 0.5f}, {0.2f, 0.2f},
                                 {0.2f, 0.8f},   {0.8f, 0.5f},   {0.8f, 0.2f},  {0.8f, 0.8f}, {0.35f, 0.35f},
                                 {0.65f, 0.35f}, {0.35f, 0.65f}, {0.65f, 0.65f}};
    Ref<RectTransform> rect = RectOf(object);
    if (!rect) return std::nullopt;
    Ref<SceneObject> clickable = GetClickableInParent(object);
    auto [min, max] = GetScreenRange(rect);
    for (Vector2 part : parts)
        if (Vector2 point = min + (max - min) * part; GetPointedClickable(point) == clickable) return point;
    return std::nullopt;
}

// Quicker than FindClickablePoint, with at most three points on the diagonal. The first that hits
// anything clickable decides, even if that is another object.
bool ClickableUtil::IsClickable(const ObjectOrComponent& object) {
    Ref<SceneObject> found;
    if (Ref<RectTransform> rect = RectOf(object)) {
        auto [min, max] = GetScreenRange(rect);
        for (float part : {0.5f, 0.8f, 0.2f})
            if (!found) found = GetPointedClickable(min + (max - min) * part);
    }
    return found == GetClickableInParent(object);
}

// The returned reference stays valid, but its contents change with a later frame's call. What
// appears after the first call of a frame is missing until the next frame.
const std::vector<Ref<SceneObject>>& ClickableUtil::FindClickableObjects(bool trueClickable) {
    static std::vector<Ref<SceneObject>> clickable, trulyClickable;
    static std::int64_t frame = -1, frameOfTruth = -1;
    if (std::exchange(frame, Time::Frame()) != Time::Frame()) {
        clickable.clear();
        // Null counts as known from the start, so rectangles without a clickable ancestor are left
        // out.
        std::unordered_set<Ref<SceneObject>> known{nullptr};
        for (const Ref<RectTransform>& rect : Scenes::FindAll<RectTransform>())
            if (Ref<SceneObject> object = GetClickableInParent(rect); known.insert(object).second)
                clickable.push_back(object);
    }
    if (!trueClickable) return clickable;
    // Has a frame of its own, because this list costs up to 13 raycasts per object and is made
    // only when asked for.
    if (std::exchange(frameOfTruth, Time::Frame()) != Time::Frame()) {
        trulyClickable.clear();
        for (const Ref<SceneObject>& object : clickable)
            if (object && FindClickablePoint(object)) trulyClickable.push_back(object);
    }
    return trulyClickable;
}

// Without a group nothing forbids interaction. The object must not be null here.
bool ClickableUtil::IsCanvasGroupInteractable(const ObjectOrComponent& object) {
    Ref<CanvasGroup> group = object->TryGetComponentInParents<CanvasGroup>(true);
    return !group || group->IsInteractable();
}

bool ClickableUtil::AnyEnabledSelectable(const ObjectOrComponent& object) {
    bool isAnyEnabled = false;
    object->ForEachComponentInChildren<Selectable>(
        [&](const Selectable& control) { isAnyEnabled |= control.IsEnabled(); });
    return isAnyEnabled;
}

}  // namespace Zelk
