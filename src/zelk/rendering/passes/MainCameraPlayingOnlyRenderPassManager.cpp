/*
 * Collects the passes for each camera that the engine asks about. The main camera first gets those
 * of the sources registered with the manager; then every camera gets those of the components on
 * its own object.
 */
#include "zelk/rendering/passes/MainCameraPlayingOnlyRenderPassManager.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/pools/ListPool.h"
#include "zelk/input/cameras/CameraHolder.h"

namespace Zelk {
namespace {

/// Where the engine asks for all passes of the library.
const RenderFeature zelkRendererFeature(0, [](Camera& camera, std::vector<RenderPass*>& passes) {
    // TryGet may find no manager, and then the registered part is skipped.
    auto manager = SingletonUtil::TryGet<MainCameraPlayingOnlyRenderPassManager>();
    if (manager && CameraHolder::Main() == &camera) manager->GetPasses(passes);
    camera.GetSceneObject()->ForEachComponent<IPass>([&](IPass& source) { source.GetPasses(passes); });
});

}  // namespace

const Type<MainCameraPlayingOnlyRenderPassManager> MainCameraPlayingOnlyRenderPassManager::type{
    "Zelk::MainCameraPlayingOnlyRenderPassManager", Component::type};

const Ref<MainCameraPlayingOnlyRenderPassManager>& MainCameraPlayingOnlyRenderPassManager::Instance() {
    return SingletonUtil::Require<MainCameraPlayingOnlyRenderPassManager>();
}

void MainCameraPlayingOnlyRenderPassManager::GetPasses(std::vector<RenderPassBase*>& results) const {
    // The loop runs over a pooled copy, so a registration made inside GetPasses cannot disturb it.
    auto tokens = ToListPool(passes.GetTokens());  // Sources may make others register.
    // Disabled tokens and those with a null source add nothing; the rest keep their order.
    for (const auto& token : *tokens)
        if (IPass* source = token->Enabled() ? token->Params().Get() : nullptr) source->GetPasses(results);
}

}  // namespace Zelk
