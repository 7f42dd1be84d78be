// The keys that the states of watching have in common.
#include "game/layout/LayoutMode.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/common/elements/ButtonElement.h"
#include "game/layout/building/ChangeTrainState.h"
#include "game/layout/building/EditState.h"
#include "game/layout/watching/AutoViewState.h"
#include "game/layout/watching/PhotograperViewState.h"
#include "game/layout/watching/PhotograperViewWhenEditState.h"
#include "game/layout/watching/TakePictureState.h"
#include "game/layout/watching/TrainViewState.h"
#include "game/layout/watching/ViewState.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// One of the camera buttons, and the state that it leads to.
struct CameraButton {
    Ref<ButtonElement> button;
    const std::type_info& state;
    /// Another camera of that state if it is the present one, otherwise the state.
    void (*press)(LayoutMode&);
    bool (*isPossible)(const LayoutMode&) = nullptr;
    /// Why it is not.
    const char* reason = nullptr;
};

template <class State>
void LookThrough(LayoutMode& layout) {
    if (layout.CurrentStateIs<State>())
        layout.GetState<State>().NextCamera();
    else
        layout.ReplaceState<State>();
}

template <class State>
CameraButton ButtonFor(const Ref<ButtonElement>& button, bool (*isPossible)(const LayoutMode&) = nullptr,
                       const char* reason = nullptr) {
    return {button, typeid(State), &LookThrough<State>, isPossible, reason};
}

Task<> Press(LayoutMode& layout, CameraButton pressed) {
    if (!pressed.isPossible || pressed.isPossible(layout))
        pressed.press(layout);
    else
        co_await MirokDialogManager::ShowMessageDialog(TextUtil::Localized(pressed.reason));
}

/// The test that an action of the game comes with, if any.
Observable<> Filtered(const Observable<>& clicks, const Function<bool()>& condition) {
    return condition ? clicks.Where(condition) : clicks;
}

Task<> Leave(LayoutMode& layout) {
    // What could not be saved when the editor closed.
    co_await layout.Save();
    SceneTransitionManager::Instance()->PopScene();
}

Task<> OpenPhoto(LayoutMode& layout) {
    // As long as the cover takes to become dark. Slow machines would need seconds for as many frames.
    constexpr float darkness = 0.25f;
    ObjectDestroyer untilOpen;
    untilOpen.AddDispose(ScreenCover::Instance()->Register(1, true));
    co_await WaitSecUnscaled(darkness);
    layout.PushState<LayoutMode::TakePictureState>();
    co_await WaitSecUnscaled(darkness);
    untilOpen.Dispose();
    if (InputMonitor::Instance()->IsGamePadMode())
        EventSystem::Current()->SetSelected(layout.ShutterButton->GetSceneObject());
}

}  // namespace

void LayoutMode::RegisterCameraButtons(State& state, LayoutMode& layout, Function<bool()> condition) {
    const CameraButtonsUI& keys = layout.CameraButtons;
    const CameraButton buttons[] = {
        ButtonFor<ViewState>(keys.FarCameraButton),
        ButtonFor<AutoViewState>(keys.AutoCameraButton, &TrainViewState::IsChangableState,
                                 "text/電車が一つも配置されていません"),
        ButtonFor<TrainViewState>(keys.TrainCameraButton, &TrainViewState::IsChangableState,
                                  "text/カメラがセットされている電車が一つも配置されていません"),
        ButtonFor<PhotograperViewState>(keys.CameramanCameraButton, &PhotograperViewState::IsChangableState,
                                        "text/1人もカメラマンが設置されていません"),
    };
    state.BindActive(keys.object);
    for (const CameraButton& each : buttons) {
        if (typeid(state) == each.state) state.BindActive(Find(each.button, "%Now"));
        state.Wrap(Filtered(each.button->OnClick(), condition)).Subscribe(&state, [&layout, each] {
            return Press(layout, each);
        });
    }
}

Task<> LayoutMode::RebuildWhileWatching() {
    if (CurrentStateIs<TakePictureState>()) PopState();
    co_await WaitFrames(2);
    bool isWalking = CurrentStateIs<PhotograperViewState>();
    Zelk::State* watching = isWalking || CurrentStateIs<AutoViewState>() || CurrentStateIs<TrainViewState>()
                                ? CurrentState()
                                : nullptr;
    if (watching) ReplaceState<ViewState>();
    // The figure that he leads from the editor, and the train that he builds there, go with the former town.
    if (CurrentStateIs<PhotograperViewWhenEditState>() || CurrentStateIs<ChangeTrainState>()) PopState();
    co_await WaitFrames(2);
    changed = false;
    co_await Rebuild();
    if (watching &&
        (isWalking ? PhotograperViewState::IsChangableState(*this) : TrainViewState::IsChangableState(*this)))
        ReplaceState(*watching);
}

void LayoutMode::RegisterTakePictureStateButton(State& state, LayoutMode& layout,
                                                Function<void(TakePictureState&)> action,
                                                Function<bool()> condition) {
    state.BindActive(layout.PhotographerModeButton);
    // Where there is no way into the editor, a gamepad begins here, and not on the way back.
    InputMonitor::Instance()
        ->RegisterPrioritySelectable(true, layout.PhotographerModeButton, -1)
        ->BindTo(&state);
    state.Wrap(Filtered(UISimpleButtonExt::OnClick(layout.PhotographerModeButton), condition))
        .Subscribe(&state, [&layout, action] {
            if (action) action(layout.GetState<TakePictureState>());
            // Goes on when the state is left for the photo.
            AsyncForget(&layout, [&layout] { return OpenPhoto(layout); });
        });
}

void LayoutMode::RegisterWaysOut(State& state, LayoutMode& layout) {
    state.BindActive(layout.backButton->GetSceneObject());
    state.Wrap(layout.backButton->OnClick()).Subscribe(&state, [&layout] { return Leave(layout); });
    state.BindActive(layout.EditButton);
    InputMonitor::Instance()->RegisterPrioritySelectable(true, layout.EditButton)->BindTo(&state);
    state.OnResume().Subscribe(&state, [&layout] {
        // Not what a gamepad has used in the editor: the photographer's view has a key of this screen, too.
        if (layout.PrevStateIs<EditState>() && InputMonitor::Instance()->IsGamePadMode())
            EventSystem::Current()->SetSelected(layout.EditButton);
    });
    state.Wrap(UISimpleButtonExt::OnClick(layout.EditButton)).Subscribe(&state, [&layout] {
        // The editor leads back to the view of the whole.
        if (!layout.CurrentStateIs<ViewState>()) layout.ReplaceState<ViewState>();
        layout.PushState<EditState>();
    });
}
