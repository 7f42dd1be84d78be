#pragma once

#include <set>
#include <string>

#include "engine/scene/Scene.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// The scenes that stay when others are replaced. The next scene then comes beside them. Whoever goes to one
/// of them finds it as he left it.
class SceneDontUnloadManager final : public Object {
public:
    static const Type<SceneDontUnloadManager> type;
    static const Ref<SceneDontUnloadManager>& Instance();

    /// Throws when one with its name stays already.
    void Register(const Ref<Scene>& scene);
    void Unregister(const Ref<Scene>& scene) { names.erase(scene->Name()); }
    bool Contains(const std::string& name) const { return names.contains(name); }
    bool Contains(const Ref<Scene>& scene) const { return Contains(scene->Name()); }
    bool IsRegistered() const { return !names.empty(); }
    int Count() const { return int(names.size()); }

    std::vector<Ref<SceneObject>> GetRootGameObjects() const;
    /// Switches off what is active in them, until ActivateAll.
    void DeactivateAll();
    void ActivateAll();
    /// The same for one of them.
    void Activate(const Ref<Scene>& scene);
    /// They go at the end of the frame.
    void UnloadAll();

private:
    std::set<std::string> names;
};

}  // namespace Zelk
