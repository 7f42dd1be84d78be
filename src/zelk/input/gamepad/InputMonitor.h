#pragma once

#include "engine/base/Enumeration.h"
#include "engine/input/Fwd.h"
#include "engine/input/Gamepad.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Knows whether the player uses the screen or a gamepad, and whether gamepad actions may act now. For a
/// player with a gamepad it sees to it that something is selected: what was selected before, if it can be
/// used again, otherwise what a screen prefers, and on a new screen without a wish what lies nearest to its
/// middle. A cursor shows it.
class InputMonitor final : public Component {
public:
    static const Type<InputMonitor> type;
    static const Ref<InputMonitor>& Instance();

    /// There is a gamepad, and the screen has not been used since the gamepad was.
    bool IsGamePadMode() const { return gamePadMode.Get(); }
    ReadOnlyValue<bool> GamePadModeRP() const { return gamePadMode; }
    /// Frames since that has changed.
    int ChangedModeCount() const { return changedModeCount; }
    /// Of the gamepad that was used last; stays when it is unplugged.
    ReadOnlyValue<GamepadKind> GamepadType() const { return gamepadType; }

    /// Whose gamepad actions are live: those of the screen, those of dialogs, or none.
    enum class ActiveType { Default, Dialog, Disable };
    ActiveType CurrentActiveType() const;
    /// The same, whatever else keeps the gamepad from acting.
    ActiveType CurrentActiveTypeRaw() const { return currentActiveType.Get(); }
    ReadOnlyValue<ActiveType> OnCurrentActiveType() const { return currentActiveType; }
    /// For layers of dialogs, while they cover the screen: then the gamepad's actions are those of dialogs.
    std::shared_ptr<ControlToken<>> RegisterDialog(bool enable) { return dialogs.Register(enable); }
    /// No gamepad action acts until there was an Enable for each Disable.
    void DisableCurrentActiveType() { currentActiveTypeCount++; }
    void EnableCurrentActiveType() { currentActiveTypeCount = std::max(currentActiveTypeCount - 1, 0); }
    /// The player may touch the scene itself.
    bool IsTouchable() const;

    /// What to select when there is nothing better: the object, or the first control below it. The request
    /// rests while the object is not active, and ends with it. Of several, the highest priority wins, then
    /// the first.
    std::shared_ptr<IControlToken> RegisterPrioritySelectable(bool enable, const Ref<SceneObject>& object,
                                                              double priority = 0);
    /// The object of the request that wins now. Null without one.
    Ref<SceneObject> MostHighPrioritySelectable();
    /// Something else will be selected in this frame, if there is anything.
    void ClearSelectable();

    // The cursor: see CursorToSelectable.

    void SetCursor(std::string_view look);
    void SetCursorAnim(bool hops);
    void SetCursorSelectPivot(Vector2 pivot);
    /// While this is active, the cursor points at it, and nothing is selected. Rests below a dialog, like the
    /// mouse.
    void SetDummyTarget(const Ref<SceneObject>& object) { dummyTarget = object; }
    const Ref<SceneObject>& DummyTarget() const { return dummyTarget; }
    bool IsDummyTargetMode() const;

    /// In place of the selection, the gamepad moves a mouse, which begins on the object and, when fixed,
    /// stays there.
    void BeginVirtualMouseMode(const Ref<SceneObject>& object, bool isFixed);
    void EndVirtualMouseMode() { isVirtualMouseMode = false; }
    bool IsVirtualMouseMode() const { return isVirtualMouseMode && !IsBelowDialog(); }
    /// Where that mouse is, in pixels. Without it, the object on which it was fixed last, or the middle of
    /// the screen.
    Vector2 GetVirtualCameraPointer() const;

    // They stay from scene to scene.

    const Ref<SceneObject>& VirtualMouseCanvas() const { return virtualMouseCanvas; }
    const Ref<SceneObject>& CursorCanvs() const { return cursorCanvas; }

private:
    struct Params {
        double priority = 0;
        Ref<SceneObject> object;
        bool operator==(const Params&) const = default;
    };

    void OnCreate() override;
    void OnLateUpdate() override;
    bool IsBelowDialog() const { return CurrentActiveTypeRaw() == ActiveType::Dialog; }
    void ChooseMode();
    void MoveVirtualMouse();
    void KeepSelection(const Ref<SceneObject>& selected);
    void MoveCursor();
    void Remember(const Ref<SceneObject>& selected);
    /// Null when nothing can be used.
    Ref<Selectable> FindSelectable();
    Ref<Selectable> FindPreferred();
    Ref<Selectable> FindInMiddle();
    /// With the first press while nothing is selected, the event system may take the first control that it
    /// finds. A screen knows better, and who presses twice does not want to leave.
    bool IsGuess(const Ref<SceneObject>& selected) const;
    void SelectInsteadOfGuess();

    ObservableValue<bool> gamePadMode;
    bool isScreenPreferred = false;
    int changedModeCount = 0;
    ObservableValue<GamepadKind> gamepadType{GamepadKind::Xbox};
    // Since the last frame.
    bool detectedAnyGamepadOperation = false;
    bool detectedAnyMouseOperation = false;

    ControlTokenTable<> dialogs;
    ObservableValue<ActiveType> currentActiveType{ActiveType::Default};
    int currentActiveTypeCount = 0;
    ControlTokenTable<Params> prioritySelectable{[](const Params& params) { return params.priority; }};
    bool hadSelection = false;  // In the last frame.
    Ref<Selectable> lastSelected;
    int selectedCount = 0;          // Frames since then.
    Ref<Selectable> neighbours[2];  // On its left and right.
    /// Frames without a selection since the screen or the gamepad has come; -1 after there was one.
    int searchCount = 0;
    Ref<EventSystem> screen;

    // What the event system does with what is selected.
    std::vector<Ref<InputActionWithHelp>> submitHints;
    std::vector<Ref<InputActionWithHelp>> stickHints;
    Ref<InputActionWithHelp> crossHint;  // While the stick moves a camera.

    bool cursorAnim = false;
    Ref<SceneObject> dummyTarget;
    Ref<SceneObject> cursorCanvas;
    Ref<SceneObject> virtualMouseCanvas;
    Ref<VirtualMouse> virtualMouse;
    bool isVirtualMouseMode = false;
    Ref<SceneObject> fixedCursorTarget;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::InputMonitor::ActiveType>
    Engine::enumerationNames<Zelk::InputMonitor::ActiveType>{
        {{"Default", Zelk::InputMonitor::ActiveType::Default},
         {"Dialog", Zelk::InputMonitor::ActiveType::Dialog},
         {"Disable", Zelk::InputMonitor::ActiveType::Disable}}};
