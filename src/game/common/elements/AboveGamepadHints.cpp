#include "game/common/elements/AboveGamepadHints.h"

#include "engine/input/Input.h"
#include "engine/scene/RectTransform.h"
#include "zelk/input/gamepad/InputMonitor.h"

using namespace Engine;

const Type<AboveGamepadHints> AboveGamepadHints::type{"AboveGamepadHints", UiComponent::type};

void AboveGamepadHints::OnUpdate() {
    bool isGamepad = Zelk::InputMonitor::Instance()->IsGamePadMode();
    // What is being pressed shall not slide away below the finger.
    bool isPressed = !Input::Touches().empty() || Input::IsHeld(MouseButton::Left);
    if (isGamepad == isLifted || isPressed) return;
    constexpr float height = 92;
    isLifted = isGamepad;
    GetRect().SetOffsetMin({0, isLifted ? height : 0});
}
