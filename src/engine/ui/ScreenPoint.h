#pragma once

#include "engine/base/Object.h"
#include "engine/math/Shapes.h"
#include "engine/rendering/Fwd.h"
#include "engine/scene/Fwd.h"

namespace Engine {

// Between points of the screen, in pixels from the bottom left, and rectangles, seen through a camera or, for
// what lies on the screen, through null.

Ray ScreenToRay(Vector2 screenPoint, const Ref<Camera>& camera);
/// Where a ray meets the rectangle's plane, in its own space. False when it runs along that or away from it.
bool TryMeet(const RectTransform& rect, const Ray& ray, Vector2& point);

// False when the camera looks along the rectangle or away from it.
bool TryScreenToWorld(const RectTransform& rect, Vector2 screenPoint, const Ref<Camera>& camera,
                      Vector3& point);
bool TryScreenToLocal(const RectTransform& rect, Vector2 screenPoint, const Ref<Camera>& camera,
                      Vector2& point);
bool IsInRect(const RectTransform& rect, Vector2 screenPoint, const Ref<Camera>& camera);
Vector2 WorldToScreen(Vector3 point, const Ref<Camera>& camera);

}  // namespace Engine
