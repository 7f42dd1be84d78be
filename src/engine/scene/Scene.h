#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Task.h"
#include "engine/scene/Fwd.h"

namespace Engine {

/// A set of scene objects that come and go together.
class Scene final : public Object {
public:
    const std::string& Name() const { return name; }
    /// Inactive ones included.
    std::vector<Ref<SceneObject>> Roots() const;
    /// Moves an object here, to the root, with its pose in the world.
    void Take(const Ref<SceneObject>& object);
    /// False for templates and for scenes that are still held back.
    bool IsRunning() const { return isRunning; }

private:
    friend class SceneObject;
    friend class Scenes;
    friend class Transform;
    Scene(std::string_view name, bool isRunning) : name(name), isRunning(isRunning) {}
    void OnEnd() override;
    /// Activates the objects of a scene that was held back.
    void Run();

    std::string name;
    std::vector<Transform*> roots;
    bool isRunning;
};

struct SceneLoadOptions {
    /// Beside the scenes that are there, not in their place.
    bool isAdditive = false;
    /// Waits, complete but without callbacks, until Activate is called.
    bool isHeldBack = false;
    int priority = 0;
};

/// A scene on its way, shared by the loader and the callers of Scenes::Load.
class SceneLoad {
public:
    const std::string& Name() const { return name; }
    /// Everything is read; a scene that is held back may be activated.
    bool IsReady() const { return isReady; }
    bool IsDone() const { return isDone; }
    /// The reason is in the log.
    bool HasFailed() const { return hasFailed; }
    const Ref<Scene>& GetScene() const { return scene; }
    void Activate() { options.isHeldBack = false; }
    /// Drops a scene that has not come yet: the load fails.
    void Cancel() { isCancelled = true; }
    /// Ends when the load is done or has failed; at once when that has happened already.
    Observable<> Completed() const { return completed; }

private:
    friend class Scenes;
    struct Arrival;
    std::string name;
    SceneLoadOptions options;
    std::shared_ptr<Arrival> arrival;  // Until it is ready.
    bool isReady = false;
    bool isCancelled = false;
    bool isDone = false;
    bool hasFailed = false;
    Ref<Scene> scene;
    Subject<> completed;
};

/// The loaded scenes, and how they change. Files are read on another thread, and the objects are built in
/// slices of a few milliseconds a frame; a small scene comes in the next frame. Until it is complete, nobody
/// sees or finds anything of it. Loads finish at the beginning of a frame: the old scenes' objects are
/// destroyed (unless the load is additive), all new objects exist with their members, their create and enable
/// callbacks run, then Loaded fires, then the load completes. Start callbacks follow in the same frame.
/// Scenes that are not held back come in the order of their loads.
class Scenes {
public:
    /// In load order, without the home of persistent objects.
    static const std::vector<Ref<Scene>>& Loaded();
    /// Where new objects go.
    static Ref<Scene> Active();
    static void SetActive(const Ref<Scene>& scene);
    static Ref<Scene> TryFind(std::string_view name);
    static Ref<Scene> Persistent();
    /// Where templates are: patterns for copies, whose own components never run.
    static Ref<Scene> Templates();

    /// An empty scene, at once.
    static Ref<Scene> Create(std::string_view name);
    static std::shared_ptr<SceneLoad> Load(std::string_view name, SceneLoadOptions options = {});
    /// At the end of the frame. False when it is the last one.
    static bool Unload(const Ref<Scene>& scene);

    /// The scenes that can be loaded by number, the first one first.
    static const std::vector<std::string>& BuildOrder();
    static void SetBuildOrder(std::vector<std::string> names);

    struct LoadedEvent {
        Ref<Scene> scene;
        bool isAdditive;
    };
    static Observable<LoadedEvent> OnLoaded();

    /// Components of the class or interface in all running scenes, persistent objects included.
    template <class T>
    static std::vector<Ref<T>> FindAll(bool includeInactive = false);
    template <class T>
    static Ref<T> TryFindFirst(bool includeInactive = false);

private:
    friend class FrameLoop;
    friend class SceneFile;
    friend class SceneObject;
    /// Works on the loads until this moment of the clock.
    static void FinishLoads(double end);
    static void Continue(SceneLoad& load, double end);
    static void Open(SceneLoad& load);
    static void Shutdown();
    /// Calls the function for each root of all running scenes until it answers true.
    static void ForEachRoot(const Function<bool(SceneObject&)>& function);
    /// The scene for new objects: the active one or, while a file is read, the file's own.
    static Scene& CreationPlace();
    static Scene* placeOfFile;
};

}  // namespace Engine

#include "engine/scene/detail/SceneSearch.h"
