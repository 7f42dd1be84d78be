/*
 * Brings the game from its first scene to the next. Run waits for the graphics check, registers a
 * framerate request of 30, initializes the singletons, lets three frames pass and then replaces
 * the scene by the one that follows in the build order.
 */
#include "app/program/InitializeScene.h"

#include "app/scenes/SceneTransitionManager.h"
#include "app/time/FramerateManager.h"
#include "engine/scene/Scene.h"
#include "rendering/passes/GraphicsUtil.h"

namespace Zelk {

const Type<InitializeScene> InitializeScene::type{"Zelk::InitializeScene", Component::type};

void InitializeScene::OnStart() {
    StartTask(this, [this] { return Run(); });
}

std::string InitializeScene::GetNextSceneName() {
    const std::vector<std::string>& order = Scenes::BuildOrder();
    auto present = std::ranges::find(order, Scenes::Active()->Name());
    // Empty when the active scene is last or not in the list. The test for end comes first,
    // because present + 1 must not be formed from it.
    return present == order.end() || present + 1 == order.end() ? "" : present[1];
}

Task<> InitializeScene::Run() {
    co_await GraphicsUtil::CheckSupport();
    auto framerate = FramerateManager::Instance()->RegisterUpper(30, true)->BindTo(GetSceneObject());
    SingletonUtil::Initialize();
    co_await WaitFrames(3);
    SceneTransitionManager::Instance()->ReplaceScene(GetNextSceneName());
}

}  // namespace Zelk
