#pragma once

#include "engine/base/Function.h"
#include "zelk/scene_objects/ObjectOrComponent.h"

/// Shows and hides pieces of UI with the animations that stand on them and below them (UIAnim.h):
///
///     UIAnimUtil::UIAnimIn(panel);
///     UIAnimUtil::UIAnimOut(panel);            // Switched off when it has gone.
///     UIAnimUtil::UIAnimOutAndDestroy(card);
///
/// Any of these may be called at any time, also when the opposite is under way, and for what does not exist.
namespace Zelk::UIAnimUtil {

void UIAnimIn(const ObjectOrComponent& object);
/// Begins after so many seconds. What goes can no longer be pressed.
void UIAnimOut(const ObjectOrComponent& object, float delaySec = 0);
void UIAnimOutAndDestroy(const ObjectOrComponent& object, float delaySec = 0);
/// In or out; at once without an animation.
void UIAnim(const ObjectOrComponent& object, bool inanim, bool instant = false);
/// What is coming or there goes, what is going or gone comes.
void UIAnimFlip(const ObjectOrComponent& object);
/// What is going is gone now. One that has not begun to go stays.
void UIAnimOutFinish(const ObjectOrComponent& object);

/// For each animation on the object and below it, whenever it happens; also at once for those that have come,
/// or when there is none.
void AddInFinishCallback(const ObjectOrComponent& object, const Function<void()>& act);
void AddOutStartCallback(const ObjectOrComponent& object, const Function<void()>& act);

}  // namespace Zelk::UIAnimUtil
