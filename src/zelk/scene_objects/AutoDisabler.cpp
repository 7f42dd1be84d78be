/*
 * Registers a component whose creation callback switches off the very object it sits on.
 */
#include "zelk/scene_objects/AutoDisabler.h"

#include "engine/scene/SceneObject.h"

namespace Zelk {

const Type<AutoDisabler> AutoDisabler::type{"Zelk::AutoDisabler", Component::type};

void AutoDisabler::OnCreate() { GetSceneObject()->SetActive(false); }

}  // namespace Zelk
