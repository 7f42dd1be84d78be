#include "game/puzzle/PuzzlePlayStates.h"

#include "engine/base/Log.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/controls/Joystick.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/common/elements/ButtonElement.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/PuzzlePartsUI.h"
#include "game/puzzle/PuzzleScreens.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/input/cameras/TranslateScaleCameraState.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/texts/TextUtil.h"
#include "zelk/ui/texts/ZelkTextExt.h"

using namespace Engine;
using namespace Zelk;

namespace {

void Hide(std::initializer_list<Ref<ButtonElement>> buttons) {
    for (const Ref<ButtonElement>& button : buttons) button->GetSceneObject()->SetActive(false);
}

/// While there is nothing to select.
void HideCursor() {
    InputMonitor::Instance()->SetCursor("");
    InputMonitor::Instance()->ClearSelectable();
}

}  // namespace

// GameReadyState.

void PuzzleMode::GameReadyState::OnInitialize() {
    OnEnterAsync([this] { return Open(); });
}

Task<> PuzzleMode::GameReadyState::Open() {
    constexpr int settled = 15;
    PuzzleMode& puzzle = *Parent();
    puzzle.partsUI->GetSceneObject()->SetActive(true);
    co_await WaitFrames(1);
    if (!co_await Succeeds([&puzzle] { return puzzle.InitPuzzle(); })) co_return co_await puzzle.GiveUp();
    ScreenResolutionManager::Instance()->ScreenResolution().Subscribe(
        &puzzle, [&puzzle](Size2D) { return puzzle.FitToScreen(); });
    co_await WaitFrames(settled);
    puzzle.pauseTransition->Dispose();
    ReplaceState<GameState>();
}

// GameState.

void PuzzleMode::GameState::OnInitialize() {
    InitializeButtons();
    InitializeTray();
    OnEnter().Subscribe(this, [this] {
        Parent()->stopwatchTime = 0;
        Parent()->stopwathEnabled = true;
    });
    OnEnable().Subscribe(this, [] { VirtualCameraManager::Instance()->SetEnableGamepad(false); });
    // Back from a closer look: everything is as it was, but the model stands as in the beginning.
    OnResume().Subscribe(this, [this] { Parent()->ChangeBase(Parent()->current, "ChangeTab"); });
}

void PuzzleMode::GameState::InitializeButtons() {
    PuzzleMode& puzzle = *Parent();
    UIRoot& ui = *puzzle.ui;
    for (const Ref<ButtonElement>& button :
         {ui.ReturnButton, ui.RedoButton, ui.UndoButton, ui.TutorialButton})
        BindActive(button->GetSceneObject());
    Hide({ui.RotateLeftButton, ui.RotateRightButton});

    Wrap(ui.ReturnButton->OnClick()).Subscribe(this, [this] { return AskToLeave(); });
    Wrap(ui.UndoButton->OnClick()).Subscribe(this, [&puzzle] { return puzzle.Undo(); });
    Wrap(ui.RedoButton->OnClick()).Subscribe(this, [&puzzle] { return puzzle.Redo(); });
    BehaviorWrap(puzzle.saveData.OnHasUndo()).Subscribe(this, [&ui](bool has) {
        UIAnimUtil::UIAnim(ui.UndoButton, has);
    });
    BehaviorWrap(puzzle.saveData.OnHasRedo()).Subscribe(this, [&ui](bool has) {
        UIAnimUtil::UIAnim(ui.RedoButton, has);
    });
    RegisterPushTransition<ZoomModeState>(ui.ZoomButton->OnClick());
    RegisterPushTransition<ViewState>(ui.ViewButton->OnClick());
    Wrap(ui.HintButton->OnClick()).Subscribe(this, [&puzzle] { puzzle.ShowBlurPartsHint(); });
    puzzle.TurnWith(*this);
}

void PuzzleMode::GameState::InitializeTray() {
    PuzzleMode& puzzle = *Parent();
    UIRoot& ui = *puzzle.ui;
    const Ref<PuzzleModePartsUI>& tray = puzzle.partsUI;
    BindActive(tray->GetSceneObject());
    Wrap(tray->OnShowableHint()).Subscribe(this, [&ui](bool has) { UIAnimUtil::UIAnim(ui.HintButton, has); });
    // The hand that takes a part may lean on them.
    auto allowButtons = [&ui](bool allows) {
        RequireComponent<CanvasGroup>(ui.Buttons)->SetBlocksRaycasts(allows);
    };
    Wrap(tray->OnDragStartParts()).Subscribe(this, [=](const auto&) { allowButtons(false); });
    Wrap(tray->OnDragEndParts()).Subscribe(this, [=](const auto&) { allowButtons(true); });

    ui.PartsInfo->SetActive(false);
    Wrap(tray->OnDragParts()).Subscribe(this, [this](const TrayItem* held) {
        ShowHeld(static_cast<const PuzzleModePartsUI::PartsUI*>(held));
    });
}

void PuzzleMode::GameState::ShowHeld(const PuzzleModePartsUI::PartsUI* held) {
    UIRoot& ui = *Parent()->ui;
    UIAnimUtil::UIAnim(ui.Buttons, !held);
    if (!held || (held->Parts()->PartsName().empty() && !held->IsSilhouette()))
        return UIAnimUtil::UIAnimOut(ui.PartsInfo);
    TextUtil::SetText(ui.PartsInfoText, held->IsSilhouette()
                                            ? TextUtil::Localized("parts/未完成パーツ")
                                            : ZelkTextExt::Localized(held->Parts()->PartsName(), "parts/"));
    UIAnimUtil::UIAnimIn(ui.PartsInfo);
}

Task<> PuzzleMode::GameState::AskToLeave() {
    std::string question = TextUtil::Localized("text/パズルをやめますか");
    if (!co_await MirokDialogManager::ShowWarningDialogOKCancel(question)) co_return;
    Log::Information("ReturnPuzzle");
    LeavePuzzle();
}

void PuzzleMode::TurnWith(State& state) {
    state.Wrap(ui->RotateLeftButton->OnClick()).Subscribe(&state, [this] { RotateBase(false); });
    state.Wrap(ui->RotateRightButton->OnClick()).Subscribe(&state, [this] { RotateBase(true); });
    const Ref<TouchPanel>& panel = ScreenTouchPanel::Instance();
    state.Wrap(panel->OnSingleDrag()).Subscribe(&state, [this, panel](const TouchEventData& touch) {
        if (!panel->IsNowPinching()) RotateBase(touch.GetScreenVelocity().x > 0);
    });
}

// ZoomModeState.

void PuzzleMode::ZoomModeState::OnInitialize() {
    UIRoot& ui = *Parent()->ui;
    BindActive(ui.ReturnButton->GetSceneObject());
    RegisterPopTransition(ui.ReturnButton->OnClick());
    Parent()->TurnWith(*this);
    OnEnter().Subscribe(this, [this] { Begin(); });
    OnLeave().Subscribe(this, [] { EndCloserLook(); });
}

void PuzzleMode::ZoomModeState::Begin() {
    PuzzleMode& puzzle = *Parent();
    Hide({puzzle.ui->HintButton, puzzle.ui->ZoomButton, puzzle.ui->ViewButton});
    puzzle.ShowAt(0);
    Bounds bounds = GetRendererBounds(puzzle.current);
    VirtualCameraManager& cameras = *VirtualCameraManager::Instance();
    cameras.SetEnableGamepad(true);
    cameras.StartTranslateScaleCameraState([&](TranslateScaleCameraState& state) {
        state.SetResetTransform(true)
            .SetBasePoint(bounds.center)
            .SetScaleLimit(0.1f, 2)
            .SetTranslateLimit(bounds.Size().x, bounds.Size().y)
            .SetTranslateSpeed(puzzle.cam->orthographicSize);
    });
    constexpr float closer = 0.65f;  // Already now; fingers or the gamepad do the rest.
    cameras.SetFollowZoomScale(closer);
    HideCursor();
}

// ViewState.

void PuzzleMode::ViewState::OnInitialize() {
    UIRoot& ui = *Parent()->ui;
    BindActive(ui.ScreenshotImageParent());
    BindActive(ui.ReturnButton->GetSceneObject());
    RegisterPopTransition(ui.ReturnButton->OnClick());
    OnEnable().Subscribe(this, [this] { Show(); });
    OnLeave().Subscribe(this, [] { EndCloserLook(); });
}

void PuzzleMode::ViewState::Show() {
    PuzzleMode& puzzle = *Parent();
    UIRoot& ui = *puzzle.ui;
    Hide({ui.HintButton, ui.ZoomButton, ui.ViewButton, ui.RotateRightButton, ui.RotateLeftButton});
    puzzle.SetScreenshotImage(puzzle.current);
    puzzle.ShowAt(0);  // Behind the picture.
    puzzle.partsUI->Cancel();
    puzzle.partsUI->HideHint();  // Its marks would lie over the picture.
    HideCursor();
}

// DummyState.

void PuzzleMode::DummyState::OnInitialize() {
    UIRoot& ui = *Parent()->ui;
    BindActive(ui.ShutterButton->GetSceneObject());
    for (const Ref<Joystick>& stick : {ui.joystick, ui.joystickCamera}) BindActive(stick->GetSceneObject());
}
