#include "game/puzzle/NextModelParts.h"

#include "game/puzzle/ModelParts.h"
#include "game/puzzle/PuzzleModeModelPlacedManager.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/rendering/effects/OutlineRenderer.h"
#include "zelk/scene_objects/GameObjectExt.h"

using namespace Engine;
using namespace Zelk;

const Type<NextModelParts> NextModelParts::type{"NextModelParts", Component::type};

void NextModelParts::OnCreate() {
    // Parts that are glued onto this one have ghosts of their own.
    for (const Ref<ModelParts>& part : GetComponentsInChildrenListPool<ModelParts>(this))
        if (part && part->GetSceneObject() != GetSceneObject()) DestroyNow(part->GetSceneObject());
    RequireComponent<OutlineTarget>(this)->key = outlineKey;
}

void NextModelParts::OnStart() {
    GetSceneObject()->SetActive(false);
    AsyncForget(this, [this] { return FollowRegistry(); });
}

Task<> NextModelParts::FollowRegistry() {
    for (;; co_await WaitFrames(1)) Show();
}

void NextModelParts::Show() {
    static const CachedLayerName vanish{"Vanish"};
    const Ref<PuzzleModeModelPlacedManager>& registry = PuzzleModeModelPlacedManager::Instance();
    if (!registry) return;
    bool isNext = registry->IsNext(parts);
    GetSceneObject()->SetActive(isNext);
    if (isNext && GetSceneObject()->Layer() != vanish.Name())
        GetSceneObject()->SetLayerRecursively(vanish.Name());
}
