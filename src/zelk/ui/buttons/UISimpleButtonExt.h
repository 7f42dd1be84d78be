#pragma once

#include "engine/base/Stream.h"
#include "zelk/scene_objects/ObjectOrComponent.h"

/// What screens and dialogs know of their buttons.
namespace Zelk::UISimpleButtonExt {

/// The clicks of the object's button, which is a UISimpleButton if there was none. Clicks during a change of
/// scene or below a cover do not count, and one that does keeps the player from another one in the same
/// moment. Of two quick ones on buttons that lead back only the first counts.
///
///     OnClick(Find(this, "%OkButton")).Subscribe(this, [this] { Close(); });
Observable<> OnClick(const ObjectOrComponent& object);
inline Observable<> OnClickAsObservable(const ObjectOrComponent& button) { return OnClick(button); }
/// As if the player had pressed it.
void Click(const ObjectOrComponent& object);

// What the player changes, or code. The control is added if there is none.
Observable<bool> ToggleOnValueChanged(const ObjectOrComponent& object);
Observable<float> SliderOnValueChanged(const ObjectOrComponent& object);

}  // namespace Zelk::UISimpleButtonExt
