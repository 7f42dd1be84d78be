#include "zelk/input/gamepad/GamePadIconButtonManager.h"

#include "engine/assets/Assets.h"
#include "engine/input/InputActions.h"
#include "engine/input/PlayerInput.h"
#include "engine/scene/SceneObject.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

constexpr const char* mapName = "GamepadMode";

const Type<GamePadIconButtonManager> GamePadIconButtonManager::type{"Zelk::GamePadIconButtonManager",
                                                                    Component::type};

const Ref<GamePadIconButtonManager>& GamePadIconButtonManager::Instance() {
    return SingletonUtil::Require<GamePadIconButtonManager>();
}

void GamePadIconButtonManager::OnCreate() {
    inputActions = Assets::TryLoad<InputActions>("OtherActions");
    if (!inputActions) return;
    Ref<PlayerInput> player = GetSceneObject()->AddComponent<PlayerInput>();
    player->SetEnabled(false);
    player->SetActions(inputActions);
    player->SetDefaultMap(mapName);
    player->SetEnabled(true);
    for (const std::shared_ptr<InputAction>& action : inputActions->TryFindMap(mapName)->Actions()) {
        const Subject<>& operation =
            action->Name().starts_with("M_") ? detectedAnyMouseOperation : detectedAnyGamepadOperation;
        Merge(action->OnStarted(), action->OnPerformed()).Subscribe(this, [&operation] { operation.Push(); });
    }
}

std::shared_ptr<InputAction> GamePadIconButtonManager::GetAction(std::string_view name) const {
    return inputActions ? inputActions->TryFindAction(name) : nullptr;
}

}  // namespace Zelk
