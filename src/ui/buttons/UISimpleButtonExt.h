#pragma once

#include "engine/base/Stream.h"
#include "scene_objects/ObjectOrComponent.h"

/// What screens and dialogs know of their buttons.
namespace Zelk::UISimpleButtonExt {

/// The clicks of the object's button, which is added if there is none. Clicks during a change of scene or
/// below a cover do not count, and one that does keeps the player from another one in the same moment.
///
///     OnClick(Find(this, "%OkButton")).Subscribe(this, [this] { Close(); });
Observable<> OnClick(const ObjectOrComponent& object);
/// As if the player had pressed it.
void Click(const ObjectOrComponent& object);

}  // namespace Zelk::UISimpleButtonExt
