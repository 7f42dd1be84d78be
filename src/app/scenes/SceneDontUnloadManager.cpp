/*
 * Acts on the loaded scenes whose names are registered; scenes that share a name are treated
 * alike. DeactivateAll marks each root that it switches off, and ActivateAll wakes only marked
 * ones, so what was inactive before stays inactive.
 */
#include "app/scenes/SceneDontUnloadManager.h"

#include "app/scenes/SceneLoader.h"
#include "core/objects/SingletonUtil.h"
#include "scene_objects/GameObjectExt.h"

namespace Zelk {

const Type<SceneDontUnloadManager> SceneDontUnloadManager::type{"Zelk::SceneDontUnloadManager", Object::type};

const Ref<SceneDontUnloadManager>& SceneDontUnloadManager::Instance() {
    return SingletonUtil::Require<SceneDontUnloadManager>();
}

std::vector<Ref<SceneObject>> SceneDontUnloadManager::GetRootGameObjects() const {
    std::vector<Ref<SceneObject>> roots;
    for (const Ref<Scene>& scene : Scenes::Loaded())
        if (Contains(scene->Name())) std::ranges::copy(scene->Roots(), std::back_inserter(roots));
    return roots;
}

void SceneDontUnloadManager::DeactivateAll() {
    for (const Ref<SceneObject>& root : GetRootGameObjects()) {
        // Gets no mark, which also makes a second call harmless.
        if (!root->IsActive()) continue;
        RequireComponent<SceneLoadingActiveObjectFlag>(root);
        root->SetActive(false);
    }
}

void SceneDontUnloadManager::ActivateAll() {
    for (const Ref<SceneObject>& root : GetRootGameObjects()) {
        auto mark = root->TryGetComponent<SceneLoadingActiveObjectFlag>();
        if (!mark) continue;
        // The mark must go, or a later ActivateAll would wake a root that somebody else has
        // switched off since.
        DestroyNow(mark);
        root->SetActive(true);
    }
}

void SceneDontUnloadManager::UnloadAll() {
    // Walks a copy, so that unloading cannot disturb the loop.
    for (const Ref<Scene>& scene : std::vector(Scenes::Loaded()))
        if (Contains(scene->Name())) Scenes::Unload(scene);
    // Only now, because Contains needs the names above.
    names.clear();
}

}  // namespace Zelk
