#include "zelk/app/scenes/RequireScenes.h"

#include "zelk/app/scenes/SceneLoader.h"

namespace Zelk {

const Type<RequireScenes> RequireScenes::type{
    "Zelk::RequireScenes", Component::type, {{"scenes", &RequireScenes::scenes}}};

static Task<> Load(std::shared_ptr<SceneLoader> loader) {
    loader->StartLoading();
    co_await WaitUntil([&] { return loader->IsDone(); });
    loader->FinishLoading();
}

void RequireScenes::OnCreate() {
    if (SceneLoader::IsLoading() || Scenes::Loaded().size() > 1) return;
    auto loader = std::make_shared<SceneLoader>(":" + scenes);
    if (!loader->IsAllExists()) Load(loader).Forget();
}

}  // namespace Zelk
