#include "zelk/app/scenes/SceneSet.h"

#include <algorithm>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

void SceneSet::Register(const Ref<Scene>& scene) {
    if (Contains(scene)) throw InvalidOperationError("A scene '" + scene->Name() + "' is kept already.");
    scenes.push_back(scene);
}

bool SceneSet::Contains(std::string_view name) const {
    return std::ranges::any_of(scenes,
                               [&](const Ref<Scene>& scene) { return scene && scene->Name() == name; });
}

int SceneSet::Count() const {
    return int(std::ranges::count_if(scenes, [](const Ref<Scene>& scene) { return bool(scene); }));
}

std::vector<Ref<SceneObject>> SceneSet::GetRootGameObjects() const {
    std::vector<Ref<SceneObject>> roots;
    for (const Ref<Scene>& scene : scenes)
        if (scene) std::ranges::copy(scene->Roots(), std::back_inserter(roots));
    return roots;
}

void SceneSet::DeactivateAll() {
    for (const Ref<SceneObject>& root : GetRootGameObjects()) {
        if (!root || !root->IsActive()) continue;
        RequireComponent<SceneLoadingActiveObjectFlag>(root);
        root->SetActive(false);
    }
}

void SceneSet::ActivateAll() {
    for (const Ref<Scene>& scene : std::vector(scenes))
        if (scene) Activate(scene);
}

void SceneSet::Activate(const Ref<Scene>& scene) {
    for (const Ref<SceneObject>& root : scene->Roots()) {
        auto mark = root ? root->TryGetComponent<SceneLoadingActiveObjectFlag>() : nullptr;
        if (!mark) continue;
        DestroyNow(mark);
        root->SetActive(true);
    }
}

void SceneSet::UnloadAll() {
    for (const Ref<Scene>& scene : std::exchange(scenes, {})) {
        if (!scene) continue;
        Log::Information("Unload Scene " + scene->Name());
        Scenes::Unload(scene);
    }
}

}  // namespace Zelk
