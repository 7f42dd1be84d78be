#include "game/common/elements/AboveGamepadHints.h"

#include "engine/input/Input.h"
#include "engine/scene/RectTransform.h"
#include "zelk/input/gamepad/GamepadInformationBar.h"
#include "zelk/input/gamepad/InputMonitor.h"

using namespace Engine;

const Type<AboveGamepadHints> AboveGamepadHints::type{
    "AboveGamepadHints", UiComponent::type, {{"mostRows", &AboveGamepadHints::mostRows}}};

void AboveGamepadHints::OnUpdate() {
    bool isGamepad = Zelk::InputMonitor::Instance()->IsGamePadMode();
    int rows = isGamepad ? std::min(Zelk::GamepadInformationBarManager::Instance()->Rows(), mostRows) : 0;
    // What is being pressed shall not slide away below the finger.
    bool isPressed = !Input::Touches().empty() || Input::IsHeld(MouseButton::Left);
    if (rows == rowsBelow || isPressed) return;
    constexpr float height = 92;
    rowsBelow = rows;
    GetRect().SetOffsetMin({0, height * float(rows)});
}
