#include "zelk/app/program/InitializeScene.h"

#include "engine/base/Time.h"
#include "engine/scene/Scene.h"
#include "zelk/app/loading/BackgroundLoadingPriority.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/rendering/passes/GraphicsUtil.h"

namespace Zelk {

const Type<InitializeScene> InitializeScene::type{"Zelk::InitializeScene", Component::type};

void InitializeScene::OnStart() {
    AsyncForget(this, [this] { return Run(); });
}

std::string InitializeScene::GetNextSceneName() {
    const std::vector<std::string>& order = Scenes::BuildOrder();
    auto present = std::ranges::find(order, Scenes::Active()->Name());
    return present == order.end() || present + 1 == order.end() ? "" : present[1];
}

Task<> InitializeScene::Run() {
    co_await GraphicsUtil::CheckSupport();
    double begin = Time::RealSinceStart();
    co_await WaitFrames(10);
    ObjectDestroyer requests;
    requests.AddDispose(BackgroundLoadingPriority::Instance()->Register(LoadingPriority::High, true));
    requests.AddDispose(FramerateManager::Instance()->RegisterUpper(30, true));
    co_await WaitFrames(3);
    co_await LibrarySettings::LoadAsyncInstance();
    SingletonUtil::Initialize();
    co_await WaitFrames(3);
    std::string next = GetNextSceneName();
    // The first picture is not to flash past.
    double past = (Time::RealSinceStart() - begin) * 1000;
    if (past < 1500) co_await WaitUnscaledMilliseconds(int(1500 - past));
    SceneTransitionManager::Instance()->ReplaceScene(next);
}

}  // namespace Zelk
