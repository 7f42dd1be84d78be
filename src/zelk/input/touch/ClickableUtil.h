#pragma once

#include <optional>
#include <vector>

#include "engine/math/Vector.h"
#include "zelk/scene_objects/ObjectOrComponent.h"

/// Tells what a touch would really reach, with all that lies over it.
namespace Zelk::ClickableUtil {

/// The object itself or the nearest one above it that reacts to touches. Null when there is none.
Ref<SceneObject> GetClickableInParent(const ObjectOrComponent& object);
/// The one that a touch there would reach. Null when that reaches nothing.
Ref<SceneObject> GetPointedClickable(Vector2 screenPoint);
/// Where the player could click the object, in pixels: its middle, or some place around it. Empty when it is
/// covered.
std::optional<Vector2> FindClickablePoint(const ObjectOrComponent& object);
/// Whether a touch on it would reach it. Cheaper, for each frame: looks at its middle and, where nothing
/// reacts, toward two corners.
bool IsClickable(const ObjectOrComponent& object);

/// All of the UI that reacts to touches in the loaded scenes, and what reacts in the world and carries UI;
/// with `trueClickable`, only what a touch can reach somewhere. The scenes are looked through once a frame,
/// and the list stays good until then.
const std::vector<Ref<SceneObject>>& FindClickableObjects(bool trueClickable);

/// What the nearest canvas group says, on the object or above it; true without one. A control itself also
/// asks the groups above that.
bool IsCanvasGroupInteractable(const ObjectOrComponent& object);
/// A control on it or below it is switched on.
bool AnyEnabledSelectable(const ObjectOrComponent& object);

}  // namespace Zelk::ClickableUtil
