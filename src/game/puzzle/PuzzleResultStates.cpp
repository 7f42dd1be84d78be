#include "game/puzzle/PuzzleResultStates.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/ui/controls/Joystick.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/NarrowScreen.h"
#include "game/common/elements/ButtonElement.h"
#include "game/common/elements/WalkingSticks.h"
#include "game/common/sharing/LayoutScreenShotDialog.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/PuzzleClearTimeSaveData.h"
#include "game/puzzle/PuzzleScreens.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/input/cameras/LookAroundMoveState.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/effects/UIEffect.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

/// The camera that a kit has for its end. Null for most.
static Ref<VirtualCamera> FindFinishView() {
    for (const Ref<VirtualCamera>& camera : FindAllListPool<VirtualCamera>("%FinishView"))
        if (camera->IsActiveAndEnabled()) return camera;
    return nullptr;
}

// ResultModeState.

void PuzzleMode::ResultModeState::OnInitialize() {
    UIRoot& ui = *Parent()->ui;
    ui.resultView->GetSceneObject()->SetActive(false);
    BindActive(Parent()->uiResultRoot);
    InputMonitor::Instance()->RegisterPrioritySelectable(true, ui.resultView->GetSceneObject(), 2);
    for (const Ref<ButtonElement>& button : {ui.resultView->ReturnButton, ui.ReturnButton})
        Wrap(button->OnClick()).Subscribe(this, [] { LeavePuzzle(); });
    OnEnterAsync([this] { return ShowResult(); });
}

Task<> PuzzleMode::ResultModeState::ShowResult() {
    PuzzleMode& puzzle = *Parent();
    UIRoot& ui = *puzzle.ui;
    for (const Ref<ButtonElement>& button :
         {ui.RotateLeftButton, ui.RotateRightButton, ui.ZoomButton, ui.ViewButton, ui.HintButton})
        button->GetSceneObject()->SetActive(false);
    puzzle.directionModel->SetActive(false);
    GotoResultPreState();
    co_await WaitUnscaledMilliseconds(100);
    if (!FindFinishView()) {
        BringToMiddle();
        co_return co_await GotoResultState();
    }

    ui.resultView->ReturnButton->GetSceneObject()->SetActive(false);
    puzzle.enablePuzzleRot = false;
    co_await GotoFinishView();
    co_await GotoResultState();
    co_await WaitUnscaledMilliseconds(3000);
    particle->SetEnabled(false);
    UIAnimUtil::UIAnimOut(ui.resultView);
    UIAnimUtil::UIAnimIn(ui.ReturnButton);
    ReplaceState<CompleteState>();
}

/// The tray has gone, and the result lies around the model, which turns its front to the player again.
void PuzzleMode::ResultModeState::BringToMiddle() {
    PuzzleMode& puzzle = *Parent();
    if (!puzzle.currentObj) return;
    constexpr float height = -0.04f, seconds = 0.8f;
    Tween::To(&puzzle, &PuzzleMode::heightInView, &PuzzleMode::ShowAt, height, seconds)
        .SetEase(Ease::InOutSine);
    Tween::To(puzzle.currentObj->GetTransform(), &Transform::Rotation, &Transform::SetRotation, Quaternion(),
              seconds)
        .SetEase(Ease::InOutSine);
}

void PuzzleMode::ResultModeState::GotoResultPreState() {
    PuzzleMode& puzzle = *Parent();
    puzzle.stopwathEnabled = false;
    std::int64_t time = PuzzleClearTimeSaveData::FromSeconds(puzzle.stopwatchTime);
    TextUtil::SetText(puzzle.ui->resultView->TimeText, PuzzleClearTimeSaveData::ToText(time));
    InputMonitor::Instance()->ClearSelectable();
    PuzzleClearTimeSaveData::Instance()->UpdateTime(puzzle.parameters.plamoModeId, time);
}

Task<> PuzzleMode::ResultModeState::GotoFinishView() {
    Ref<TransitionCanvas> canvas = SceneTransitionManager::Instance()->Execute("ToFinishView");
    co_await WaitUnscaledMilliseconds(300);
    // That camera is made for the kit as it came, a little above the mat.
    PuzzleMode& puzzle = *Parent();
    if (puzzle.currentObj)
        puzzle.currentObj->GetTransform()->SetPose({0, puzzle.GetBounds(puzzle.current).Size().y / 4, 0}, {});
    Ref<VirtualCamera> view = FindFinishView();
    FitToNarrowScreen(view);
    puzzle.LookThrough(view);
    co_await WaitWhile([canvas] { return canvas && canvas->IsTransitionNow(); });
}

Task<> PuzzleMode::ResultModeState::GotoResultState() {
    PuzzleMode& puzzle = *Parent();
    constexpr float seconds = 10;
    particle = puzzle.clearEffect->Register(true)->EndWith(puzzle.clearEffect)->SetLifetime(seconds);
    MirokAudioManager::Instance()->Play("j_stage_clear");
    co_await WaitUnscaledMilliseconds(2000);
    UIAnimUtil::UIAnimIn(puzzle.ui->resultView);
}

// CompleteState.

void PuzzleMode::CompleteState::OnInitialize() {
    PuzzleMode& puzzle = *Parent();
    UIRoot& ui = *puzzle.ui;
    for (const Ref<ButtonElement>& button : {ui.ReturnButton, ui.ShutterButton})
        BindActive(button->GetSceneObject());
    InputMonitor::Instance()->RegisterPrioritySelectable(true, ui.ShutterButton->GetSceneObject(), 2);
    WalkingSticks::Register(*this, ui.joystick->GetSceneObject(), ui.joystickCamera->GetSceneObject());
    Wrap(ui.ReturnButton->OnClick()).Subscribe(this, [] { LeavePuzzle(); });
    Wrap(ui.ShutterButton->OnClick()).Subscribe(this, [this] {
        StartAsync(OnDisable(), [this] { return TakePicture(); });
    });
    OnEnter().Subscribe(this, [this] { GotoFinish(); });
}

void PuzzleMode::CompleteState::GotoFinish() {
    Ref<VirtualCamera> view = FindFinishView();
    if (!view) return;
    constexpr float height = 2;
    VirtualCameraManager& cameras = *VirtualCameraManager::Instance();
    Parent()->LookThrough(view);
    cameras.SetEnableGamepad(true);
    cameras.StartLookAroundMove([model = GetRendererBounds(Parent()->current)](LookAroundMoveState& state) {
        state.SetFloating(true).SetHeight(height).SetSubject(model);
    });
    Parent()->enablePuzzleRot = false;
}

Task<> PuzzleMode::CompleteState::TakePicture() {
    UIRoot& ui = *Parent()->ui;
    co_await LayoutScreenShotDialog::TakePicture(
        [keys = std::array{ui.ReturnButton, ui.ShutterButton}](bool isHidden) {
            for (const Ref<ButtonElement>& key : keys)
                if (key) key->GetSceneObject()->SetActive(!isHidden);
        });
}
