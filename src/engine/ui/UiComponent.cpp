/*
 * Gives components on a canvas their rectangle, their canvas and the pixels they cover. The type
 * asks for a RectTransform on its object, and GetRect throws if the object has another transform
 * after all.
 */
#include "engine/ui/UiComponent.h"

#include <algorithm>

#include "engine/base/Errors.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenPoint.h"

namespace Engine {

const Type<UiComponent> UiComponent::type{
    "UiComponent", Component::type, {}, {.needs = &RectTransform::type}};

RectTransform& UiComponent::GetRect() const {
    if (auto* rect = dynamic_cast<RectTransform*>(GetTransform().Get())) return *rect;
    throw InvalidOperationError("'" + GetSceneObject()->Name() + "' has no rectangle.");
}

Ref<Canvas> UiComponent::GetCanvas() const {
    return GetSceneObject()->TryGetComponentInParents<Canvas>(true);
}

Rect UiComponent::ScreenArea() const {
    Ref<Canvas> canvas = GetCanvas();
    Ref<Camera> camera = canvas ? canvas->EventCamera() : nullptr;
    Vector3 corners[4];
    GetRect().WorldCorners(corners);
    // Starts from a real corner, since starting from zero would stretch the box to the screen's
    // origin. All corners count, because in a turned rectangle any of them may lie outermost.
    Vector2 min = WorldToScreen(corners[0], camera), max = min;
    for (Vector3 corner : corners) {
        Vector2 point = WorldToScreen(corner, camera);
        min = {std::min(min.x, point.x), std::min(min.y, point.y)};
        max = {std::max(max.x, point.x), std::max(max.y, point.y)};
    }
    return Rect::FromCorners(min, max);
}

}  // namespace Engine
