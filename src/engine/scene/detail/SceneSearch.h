#pragma once

#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

template <class T>
std::vector<Ref<T>> Scenes::FindAll(bool includeInactive) {
    std::vector<Ref<T>> found;
    ForEachRoot([&](SceneObject& root) {
        root.ForEachComponentInChildren<T>([&](T& component) { found.push_back(&component); },
                                           includeInactive);
        return false;
    });
    return found;
}

template <class T>
Ref<T> Scenes::TryFindFirst(bool includeInactive) {
    Ref<T> found;
    ForEachRoot([&](SceneObject& root) {
        found = root.TryGetComponentInChildren<T>(includeInactive);
        return bool(found);
    });
    return found;
}

}  // namespace Engine
