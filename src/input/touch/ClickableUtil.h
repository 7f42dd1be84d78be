#pragma once

#include <optional>

#include "engine/math/Vector.h"
#include "scene_objects/ObjectOrComponent.h"

/// Tells what a touch would really reach, with all that lies over it.
namespace Zelk::ClickableUtil {

/// The object itself or the nearest one above it that reacts to touches. Null when there is none.
Ref<SceneObject> GetClickableInParent(const ObjectOrComponent& object);
/// The one that a touch there would reach. Null when that reaches nothing.
Ref<SceneObject> GetPointedClickable(Vector2 screenPoint);
/// Where the player could click the object, in pixels: its middle, or some place around it. Empty when it is
/// covered.
std::optional<Vector2> FindClickablePoint(const ObjectOrComponent& object);
/// The middle alone.
bool IsClickableInMiddle(const ObjectOrComponent& object);

}  // namespace Zelk::ClickableUtil
