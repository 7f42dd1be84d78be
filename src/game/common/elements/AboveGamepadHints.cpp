#include "game/common/elements/AboveGamepadHints.h"

#include "engine/input/Input.h"
#include "engine/scene/RectTransform.h"
#include "zelk/input/gamepad/GamepadInformationBar.h"

using namespace Engine;

const Type<AboveGamepadHints> AboveGamepadHints::type{
    "AboveGamepadHints", UiComponent::type, {{"mostRows", &AboveGamepadHints::mostRows}}};

void AboveGamepadHints::OnUpdate() {
    int rows = std::min(Zelk::GamepadInformationBarManager::Instance()->Rows(), mostRows);
    // What is being pressed shall not slide away below the finger.
    bool isPressed = !Input::Touches().empty() || Input::IsHeld(MouseButton::Left);
    if (rows == rowsBelow || isPressed) return;
    rowsBelow = rows;
    GetRect().SetOffsetMin({0, rowHeight * float(rows)});
}
