#include "zelk/app/scenes/SceneDontUnloadManager.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

const Type<SceneDontUnloadManager> SceneDontUnloadManager::type{"Zelk::SceneDontUnloadManager", Object::type};

const Ref<SceneDontUnloadManager>& SceneDontUnloadManager::Instance() {
    return SingletonUtil::Require<SceneDontUnloadManager>();
}

void SceneDontUnloadManager::Register(const Ref<Scene>& scene) {
    if (!names.insert(scene->Name()).second)
        throw InvalidOperationError("A scene '" + scene->Name() + "' is kept already.");
}

std::vector<Ref<SceneObject>> SceneDontUnloadManager::GetRootGameObjects() const {
    std::vector<Ref<SceneObject>> roots;
    for (const Ref<Scene>& scene : Scenes::Loaded())
        if (Contains(scene)) std::ranges::copy(scene->Roots(), std::back_inserter(roots));
    return roots;
}

void SceneDontUnloadManager::DeactivateAll() {
    for (const Ref<SceneObject>& root : GetRootGameObjects()) {
        if (!root->IsActive()) continue;
        RequireComponent<SceneLoadingActiveObjectFlag>(root);
        root->SetActive(false);
    }
}

void SceneDontUnloadManager::ActivateAll() {
    for (const Ref<Scene>& scene : std::vector(Scenes::Loaded()))
        if (Contains(scene)) Activate(scene);
}

void SceneDontUnloadManager::Activate(const Ref<Scene>& scene) {
    for (const Ref<SceneObject>& root : scene->Roots()) {
        auto mark = root->TryGetComponent<SceneLoadingActiveObjectFlag>();
        if (!mark) continue;
        DestroyNow(mark);
        root->SetActive(true);
    }
}

void SceneDontUnloadManager::UnloadAll() {
    for (const Ref<Scene>& scene : std::vector(Scenes::Loaded())) {
        if (!Contains(scene)) continue;
        Log::Information("Unload Scene " + scene->Name());
        Scenes::Unload(scene);
    }
    names.clear();
}

}  // namespace Zelk
