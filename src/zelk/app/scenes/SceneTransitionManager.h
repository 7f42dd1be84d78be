#pragma once

#include <memory>
#include <string>
#include <vector>

#include "zelk/app/transitions/SceneTransition.h"
#include "zelk/app/transitions/TransitionCanvas.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/save_data/values/ParameterDictionary.h"

namespace Zelk {

class ChangeSceneAction;
class SceneChange;

/// The one place through which scenes change. It keeps the way that the player has come, as a stack of scene
/// lists (see SceneLoader), and plays a transition over each change:
///
///     SceneTransitionManager::Instance()->PushScene("SelectLayout");
///     SceneTransitionManager::Instance()->PopScene();
///
/// The names of transitions are those of the SceneTransition components that are there: those of
/// content/templates/SceneTransitions.yaml always, others as long as their scene. Without one, the screen
/// fades. Asking for another scene while one is being loaded throws.
class SceneTransitionManager final
    : public ManagedQuorvelManager<std::string, SceneTransition, SceneTransitionManager> {
public:
    static const Type<SceneTransitionManager> type;
    using Parameters = std::shared_ptr<ParameterDictionary>;

    /// A place on the player's way.
    struct SceneInfo {
        std::string sceneName;
        /// Published as global parameters while the player is there. May be null.
        Parameters parameter;
    };
    enum class ChangeSceneKind { None, Replace, Push, Pop };

    SceneTransitionManager();

    void ReplaceScene(std::string_view scene, Parameters parameters = nullptr,
                      std::string_view transitionName = {}) {
        ChangeScene(ChangeSceneKind::Replace, scene, std::move(parameters), transitionName);
    }
    void PushScene(std::string_view scene, Parameters parameters = nullptr,
                   std::string_view transitionName = {}) {
        ChangeScene(ChangeSceneKind::Push, scene, std::move(parameters), transitionName);
    }
    /// Back to the place below. Parameters take the place of those that it had.
    void PopScene(Parameters parameters = nullptr, std::string_view transitionName = {}) {
        ChangeScene(ChangeSceneKind::Pop, {}, std::move(parameters), transitionName);
    }
    /// One of these three. The kind None does nothing.
    void ChangeScene(ChangeSceneKind kind, std::string_view scene, Parameters parameters = nullptr,
                     std::string_view transitionName = {});
    void ReloadScene(std::string_view transitionName = {});
    /// A transition without a change of scene. It may be told what to wait for until the next frame.
    const Ref<TransitionCanvas>& Execute(std::string_view transitionName);
    const Ref<TransitionCanvas>& Execute(const TransitionCanvasParams& params);
    /// The same for tasks that change something behind it: ends when nothing of the old picture is left. The
    /// screen stays covered until the result goes.
    Task<std::shared_ptr<void>> CoverScreen(std::string transitionName);
    /// What a button does that leads to another scene. Null, and nothing happens, while the screen is covered
    /// or a scene is loaded. When it is cancelable, the fade-out takes a second and may be led by hand with
    /// SetFadeoutRate, until Resume or Cancel of the canvas.
    Ref<TransitionCanvas> Execute(const ChangeSceneAction& action, bool cancelable = false);

    // The way here.

    /// The scenes that are loaded now, as a list.
    static std::string GetCurrentScene();
    std::shared_ptr<SceneInfo> GetCurrentSceneInfo() const;
    /// Null when there are none.
    Parameters GetCurrentSceneParameter() const;
    void SetCurrentSceneParameter(Parameters parameters, bool removePrevious);
    /// From here there is no way back.
    void ClearSceneStack();
    int StackSize() const { return int(sceneStack.size()); }

    /// The screen stays covered while the token is on.
    std::shared_ptr<ControlToken<>> RegisterPause(bool enable) { return pauseList.Register(enable); }
    /// The same for scenes that already live, but are not finished yet: register it in OnStart.
    std::shared_ptr<ControlToken<>> RegisterPauseAfter(bool enable) {
        return pauseListAfter->Register(enable);
    }
    void ForceClearPauseAfter();

    // Transitions.

    TransitionCanvasParams FindTransition(std::string_view name) const;
    TransitionCanvasParams FindBackTransition(std::string_view name) const;
    const Ref<TransitionCanvas>& RequireCanvas();
    const Ref<TransitionCanvas>& ReadyTransitionCanvas(const TransitionCanvasParams& params);
    /// From the picture to what is on the screen.
    void CrossFade(float seconds, const Ref<Texture>& texture);
    bool IsTransitionNow() const;
    /// One of those that the player has to wait for.
    bool KeepsPlayerWaiting() const;
    bool IsTransitionFadeoutNow() const;
    /// The last transition has not begun to show the new picture.
    bool IsBusy() const;
    /// What is left of the last transition, in seconds.
    float FadeinTime() const { return lastPanel ? lastPanel->FadeinTime() : 0; }

private:
    friend class SceneChange;
    void Begin(ChangeSceneKind kind, std::shared_ptr<SceneInfo> scene, const TransitionCanvasParams& params,
               bool isLedByHand = false);
    void CommitCurrentScene(ChangeSceneKind kind, const std::shared_ptr<SceneInfo>& scene,
                            const std::shared_ptr<SceneInfo>& before);
    void RemoveCurrentScene();
    void LogSceneStack() const;
    TransitionCanvasParams Find(std::string_view name, std::string_view usual) const;

    std::vector<std::shared_ptr<SceneInfo>> sceneStack;
    std::vector<Ref<TransitionCanvas>> panels;
    Ref<TransitionCanvas> lastPanel;
    ControlTokenTable<> pauseList;
    std::unique_ptr<ControlTokenTable<>> pauseListAfter = std::make_unique<ControlTokenTable<>>();
};

}  // namespace Zelk
