/*
 * Switches on the map that defaultMap names while the component is enabled, and the same map off
 * again afterwards.
 */
#include "engine/input/PlayerInput.h"

#include "engine/base/Log.h"
#include "engine/input/InputActions.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

const Type<PlayerInput> PlayerInput::type{"PlayerInput",
                                          Component::type,
                                          {
                                              {"actions", &PlayerInput::actions},
                                              {"defaultMap", &PlayerInput::defaultMap},
                                          }};

void PlayerInput::OnEnable() {
    if (!actions || defaultMap.empty()) return;
    enabledMap = actions->TryFindMap(defaultMap);
    if (enabledMap)
        enabledMap->Enable();
    else
        Log::Error("The actions of '" + GetSceneObject()->Name() + "' have no map '" + defaultMap + "'.");
}

void PlayerInput::OnDisable() {
    // Goes by the map that was enabled, since actions and defaultMap may have been set anew
    // meanwhile. The exchange leaves null behind, so a second call does nothing.
    if (enabledMap) std::exchange(enabledMap, nullptr)->Disable();
}

}  // namespace Engine
