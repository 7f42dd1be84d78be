#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine::Detail {

/// Destroys the objects in a list that they leave when they end. One that is ending already, and has caused
/// this from its callbacks, goes on to its end afterwards.
inline void DestroyAll(const std::vector<Transform*>& objects) {
    for (std::size_t i = 0; i < objects.size();) {
        const Transform* object = objects[i];
        DestroyNow(object->GetSceneObject());
        i = i < objects.size() && objects[i] == object ? i + 1 : 0;
    }
}

}  // namespace Engine::Detail
