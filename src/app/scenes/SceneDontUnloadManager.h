#pragma once

#include <set>
#include <string>

#include "core/Fwd.h"
#include "engine/scene/Scene.h"

namespace Zelk {

/// The scenes that stay when others are replaced. The next scene then comes beside them.
class SceneDontUnloadManager final : public Object {
public:
    static const Type<SceneDontUnloadManager> type;
    static const Ref<SceneDontUnloadManager>& Instance();

    void Register(const Ref<Scene>& scene) { names.insert(scene->Name()); }
    void Unregister(const Ref<Scene>& scene) { names.erase(scene->Name()); }
    bool Contains(const std::string& name) const { return names.contains(name); }
    bool IsRegistered() const { return !names.empty(); }
    int Count() const { return int(names.size()); }

    std::vector<Ref<SceneObject>> GetRootGameObjects() const;
    /// Switches off what is active in them, until ActivateAll.
    void DeactivateAll();
    void ActivateAll();
    /// They go at the end of the frame.
    void UnloadAll();

private:
    std::set<std::string> names;
};

}  // namespace Zelk
