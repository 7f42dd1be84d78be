#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/Scene.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Scenes that are switched on and off, and go, together: the base of managers that have some beside the one
/// the player is in. Each has a name of its own.
class SceneSet {
public:
    /// Throws when there is one with its name.
    void Register(const Ref<Scene>& scene);
    void Unregister(const Ref<Scene>& scene) { std::erase(scenes, scene); }
    bool Contains(std::string_view name) const;
    bool Contains(const Ref<Scene>& scene) const { return Contains(scene->Name()); }
    bool IsRegistered() const { return Count() > 0; }
    int Count() const;

    std::vector<Ref<SceneObject>> GetRootGameObjects() const;
    /// Switches off what is active in them, until ActivateAll.
    void DeactivateAll();
    void ActivateAll();
    /// The same for one scene.
    static void Activate(const Ref<Scene>& scene);
    /// They go at the end of the frame.
    void UnloadAll();

protected:
    SceneSet() = default;
    ~SceneSet() = default;

private:
    std::vector<Ref<Scene>> scenes;
};

}  // namespace Zelk
