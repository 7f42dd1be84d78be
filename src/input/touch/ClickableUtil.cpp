#include "input/touch/ClickableUtil.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/EventTrigger.h"
#include "scene_objects/RectTransformExt.h"

namespace Zelk {
namespace {

bool IsClickable(const SceneObject& object) {
    if (object.TryGetComponent<Selectable>()) return true;
    if (Ref<EventTrigger> trigger = object.TryGetComponent<EventTrigger>())
        return trigger->HasEntryFor(EventTrigger::Kind::PointerClick) ||
               trigger->HasEntryFor(EventTrigger::Kind::PointerDown);
    return object.TryGetComponent<PressHandler>() || object.TryGetComponent<ClickHandler>();
}

/// The first of these parts of its rectangle that a touch reaches.
std::optional<Vector2> FindPoint(const ObjectOrComponent& object, std::span<const Vector2> parts) {
    auto* rect = object ? dynamic_cast<RectTransform*>(object->GetTransform().Get()) : nullptr;
    if (!rect) return std::nullopt;
    Ref<SceneObject> clickable = ClickableUtil::GetClickableInParent(object);
    auto [min, max] = GetScreenRange(Ref<RectTransform>(rect));
    for (Vector2 part : parts)
        if (Vector2 point = min + (max - min) * part; ClickableUtil::GetPointedClickable(point) == clickable)
            return point;
    return std::nullopt;
}

// The middle comes first.
constexpr Vector2 parts[] = {{0.5f, 0.5f},   {0.5f, 0.2f},   {0.5f, 0.8f},  {0.2f, 0.5f}, {0.2f, 0.2f},
                             {0.2f, 0.8f},   {0.8f, 0.5f},   {0.8f, 0.2f},  {0.8f, 0.8f}, {0.35f, 0.35f},
                             {0.65f, 0.35f}, {0.35f, 0.65f}, {0.65f, 0.65f}};

}  // namespace

Ref<SceneObject> ClickableUtil::GetClickableInParent(const ObjectOrComponent& object) {
    if (!object) return nullptr;
    for (Ref<Transform> at = object->GetTransform(); at; at = at->Parent())
        if (IsClickable(*at->GetSceneObject())) return at->GetSceneObject();
    return nullptr;
}

Ref<SceneObject> ClickableUtil::GetPointedClickable(Vector2 screenPoint) {
    return EventSystem::Current() ? GetClickableInParent(EventSystem::Raycast(screenPoint).object) : nullptr;
}

std::optional<Vector2> ClickableUtil::FindClickablePoint(const ObjectOrComponent& object) {
    return FindPoint(object, parts);
}

bool ClickableUtil::IsClickableInMiddle(const ObjectOrComponent& object) {
    return FindPoint(object, std::span(parts, 1)).has_value();
}

}  // namespace Zelk
