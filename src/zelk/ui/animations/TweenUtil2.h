#pragma once

#include "engine/base/Tween.h"
#include "zelk/scene_objects/ObjectOrComponent.h"

/// Fades a piece of UI as a whole, by its CanvasGroup, which is added when there is none.
namespace Zelk::TweenUtil2 {

void SetCanvasGroupAlpha(const ObjectOrComponent& object, float alpha);
/// From what it is when the tween begins. Ends with the piece.
Tween TweenCanvasGroupAlpha(const ObjectOrComponent& object, float alpha, float seconds);

}  // namespace Zelk::TweenUtil2
