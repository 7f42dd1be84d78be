#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/assets/Assets.h"
#include "engine/base/Task.h"
#include "engine/scene/Scene.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/scene_objects/TransformExt.h"

namespace Zelk {

/// Marks a root object that is switched off only because scenes are being loaded.
class SceneLoadingActiveObjectFlag final : public Component {
public:
    static const Type<SceneLoadingActiveObjectFlag> type;
};

/// Loads a list of scenes and holds their objects back until FinishLoading, so that nothing of them runs
/// while the screen is still being covered. Nothing goes before all of them have been read: when one cannot
/// be, everything stays as it was.
///
/// Names are separated by ":". The first one takes the place of the scenes that are there, unless it is
/// empty; the others come beside it. Scenes that are kept (see SceneDontUnloadManager) are not loaded again.
/// "@" marks the one that becomes the active scene: "LayoutSceneBase:@Layout06_pA".
class SceneLoader : public std::enable_shared_from_this<SceneLoader> {
public:
    explicit SceneLoader(std::string_view sceneList);
    ~SceneLoader() { FinishBoostLoading(); }

    /// The one at work, or null.
    static const std::shared_ptr<SceneLoader>& Current();
    static bool IsLoading() { return Current() != nullptr; }

    /// Reserves the place of the current loader.
    void PreStartLoading();
    void StartLoading();
    /// Everything is there, and no request to wait is left.
    bool IsDone() const;
    /// A scene could not be read; the log says why.
    bool HasFailed() const { return hasFailed; }
    /// All scenes are there, but one could not be set up.
    bool IsBroken() const { return isBroken; }
    /// Lets the new scenes live.
    void FinishLoading();
    /// Lets go of whatever was begun.
    void Cancel();

    // More of each frame goes into loading: from StartLoading to FinishLoading by itself.
    void BoostLoading();
    void FinishBoostLoading();

    /// The loader is not done while the token is on.
    std::shared_ptr<ControlToken<>> RegisterPause(bool enable) { return pauseList.Register(enable); }

    /// The first scene takes the place of those that are there.
    bool IsSceneChange() const { return isSceneChange; }
    bool IsSceneLoad() const { return !entries.empty(); }
    /// Scenes with these names are loaded already.
    bool IsAllExists() const;
    /// For each scene that has come, before its objects are held back.
    Observable<Ref<Scene>> OnSceneLoaded() const { return sceneLoaded; }

    /// "Home" for "content/scenes/Home.yaml".
    static std::string_view GetSceneNameFromScenePath(std::string_view path);
    // Of the scenes in content/settings/Project.yaml, which follow one another at the start of the game.
    static const std::string& GetSceneNameByBuildIndex(int index);
    static bool ContainBuildScenes(std::string_view name);

    /// Whether the object will be active when loading is over.
    static bool IsActiveObject(const Ref<SceneObject>& object);
    /// Switches the objects that are held back on or off for a moment, for set-up that needs them.
    static void TemporaryActivateRootGameObjects(bool on);

    using Step = Function<Task<>(CancellationToken)>;
    /// Sets a scene up before anybody sees it: the load waits for the step. Call it when the scene's objects
    /// are created; a scene that was started directly is held back meanwhile.
    static void PluginProcess(Step step);
    // The same, with an object or a component that is off while the step runs.
    static void PluginProcess(const Ref<SceneObject>& object, Step step);
    static void PluginProcess(const Ref<Component>& component, Step step);
    /// Runs such a step with an event system and an audio listener, which the scenes cannot give yet. Its
    /// errors are logged; then the answer is false.
    static Task<bool> InvokeCallback(Step step, CancellationToken token);

private:
    struct Entry {
        std::string name;
        bool isActive = false;
        std::shared_ptr<SceneLoad> load;
        Ref<Scene> kept = nullptr;  // In place of a load.
        Ref<Scene> GetScene() const { return load ? load->GetScene() : kept; }
    };
    struct Held {
        Ref<SceneObject> object;
        TransformState state;
    };

    void OnEntryLoaded(const Entry& entry);
    void HoldRoots(const Scene& scene, bool marks);
    void HoldAllRoots();
    void Hold(const Ref<SceneObject>& root, bool marks);
    /// Switches the object on, but a root only when the load is over.
    static void SwitchOn(const Ref<SceneObject>& object);
    void ReleaseRoots();
    void OnFrame();
    static Task<> HoldFor(std::shared_ptr<SceneLoader> loader, Step step);
    static Task<> HoldAllFor(Step step);

    std::vector<Entry> entries;
    bool isSceneChange = false;
    bool isStarted = false;
    bool hasFailed = false;
    bool isBroken = false;
    std::size_t loadedCount = 0;
    std::vector<Held> held;
    ControlTokenTable<> pauseList;
    std::shared_ptr<ControlToken<LoadingPriority>> boost;
    Subject<Ref<Scene>> sceneLoaded;
    Subscription frames;
};

}  // namespace Zelk
