#pragma once

#include <string>
#include <vector>

#include "zelk/core/tokens/ControlToken.h"
#include "zelk/input/gamepad/InputMonitor.h"

namespace Engine {
class InputAction;
}

namespace Zelk {

/// Several actions that are read as one.
class MultipleInputAction {
public:
    /// Null adds nothing.
    void Add(const std::shared_ptr<InputAction>& action);
    bool IsEmpty() const { return actions.empty(); }

    bool IsPressed() const;
    bool WasPressedThisFrame() const;
    // Of the first one alone.
    float ReadValue() const;
    Vector2 ReadVector() const;

private:
    std::vector<std::shared_ptr<InputAction>> actions;
};

/// Something that the player can do with a gamepad now, with a word for the bar of hints:
///
///     rotateR = GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup("RotateR", "右に回転");
///     ...
///     if (rotateR->WasPressedThisFrame()) Turn();    // in each frame in which it can be done
///
/// The hint is there as long as the action is asked about, and what cannot be done now reads as at rest: with
/// a gamepad action while the player uses the screen, in a screen below a dialog, or during a change of
/// scene.
class InputActionWithHelp final : public Component {
public:
    static const Type<InputActionWithHelp> type;
    using ActiveType = InputMonitor::ActiveType;
    /// With which devices it works.
    enum class ControllType { Mouse = 1, Gamepad = 2, Both = 3 };

    /// The key is that of an action in GamePadIconButtonManager, or "Any" for submit and cancel. Once.
    Ref<InputActionWithHelp> Setup(std::string_view key, std::string_view text,
                                   ActiveType active = ActiveType::Default,
                                   ControllType controll = ControllType::Gamepad);

    /// What counts now.
    const MultipleInputAction& Action();
    /// An exclusive press keeps touches and all other actions of screens away until the next frame.
    bool WasPressedThisFrame(bool exclusive = false);
    /// Again and again while it is held, whatever the player uses; also below a dialog.
    bool WasPressedKeyRepeat();
    // A stick that was held before the scene came reads as at rest until it has been let go.
    float ReadValue();
    Vector2 ReadValue2();

    /// The hint.
    const std::shared_ptr<IControlToken>& Token() const { return informationBar; }

private:
    void OnUpdate() override;
    void AddKey(const std::string& key);
    bool IsReleased(float value);

    MultipleInputAction action;
    MultipleInputAction mouseAction;
    MultipleInputAction dummyAction;
    ActiveType activeType = ActiveType::Default;
    ControllType controllType = ControllType::Gamepad;
    std::shared_ptr<IControlToken> informationBar;
    bool on = false;  // Asked about since the last update.
    float pressedTime = 0;
    int pressedCount = 0;
    bool repeadPressed = false;
    bool cleardValue = false;
};

}  // namespace Zelk
