#include "zelk/input/gamepad/InputActionWithHelp.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/input/InputActions.h"
#include "engine/scene/SceneObject.h"
#include "zelk/input/gamepad/GamePadIconButtonManager.h"
#include "zelk/input/gamepad/GamepadInformationBar.h"
#include "zelk/ui/covers/ScreenCover.h"

namespace Zelk {

void MultipleInputAction::Add(const std::shared_ptr<InputAction>& action) {
    if (action) actions.push_back(action);
}
bool MultipleInputAction::IsPressed() const {
    return std::ranges::any_of(actions, [](const auto& each) { return each->IsPressed(); });
}
bool MultipleInputAction::WasPressedThisFrame() const {
    return std::ranges::any_of(actions, [](const auto& each) { return each->WasPressedThisFrame(); });
}
float MultipleInputAction::ReadValue() const { return actions.empty() ? 0 : actions.front()->Value(); }
Vector2 MultipleInputAction::ReadVector() const {
    return actions.empty() ? Vector2() : actions.front()->Vector();
}

const Type<InputActionWithHelp> InputActionWithHelp::type{"Zelk::InputActionWithHelp", Component::type};

Ref<InputActionWithHelp> InputActionWithHelp::Setup(std::string_view key, std::string_view text,
                                                    ActiveType active, ControllType controll) {
    activeType = active;
    controllType = controll;
    if (key == "Any") {
        AddKey("Submit");
        AddKey("Cancel");
    } else {
        AddKey(std::string(key));
    }
    informationBar = GamepadInformationBarManager::Instance()->Register(false, key, text, GetSceneObject());
    return this;
}

void InputActionWithHelp::AddKey(const std::string& key) {
    const Ref<GamePadIconButtonManager>& manager = GamePadIconButtonManager::Instance();
    action.Add(manager->GetAction(key));
    mouseAction.Add(manager->GetAction("M_" + key));
}

const MultipleInputAction& InputActionWithHelp::Action() {
    const Ref<InputMonitor>& monitor = InputMonitor::Instance();
    if (!monitor) return dummyAction;
    auto worksWith = [this](ControllType device) { return (int(controllType) & int(device)) != 0; };
    if (!monitor->IsGamePadMode()) return worksWith(ControllType::Mouse) ? mouseAction : dummyAction;
    if (activeType != monitor->CurrentActiveType() || !worksWith(ControllType::Gamepad)) return dummyAction;
    on = true;
    return action;
}

bool InputActionWithHelp::WasPressedThisFrame(bool exclusive) {
    if (!Action().WasPressedThisFrame()) return false;
    if (exclusive) ScreenCover::Instance()->Register(0, true)->SetLifetimeByFrame(1);
    return true;
}

bool InputActionWithHelp::WasPressedKeyRepeat() {
    Action();
    return repeadPressed;
}

bool InputActionWithHelp::IsReleased(float value) {
    constexpr float rest = 0.2f;
    cleardValue |= value < rest;
    return cleardValue;
}

float InputActionWithHelp::ReadValue() {
    float value = Action().ReadValue();
    return IsReleased(std::abs(value)) ? value : 0;
}

Vector2 InputActionWithHelp::ReadValue2() {
    Vector2 value = Action().ReadVector();
    return IsReleased(Length(value)) ? value : Vector2();
}

void InputActionWithHelp::OnUpdate() {
    constexpr float beginOfScene = 0.25f, firstPause = 0.5f, nextPause = 0.05f;
    if (Time::SinceSceneLoad() < beginOfScene) cleardValue = false;
    if (informationBar) informationBar->SetEnabled(std::exchange(on, false));

    repeadPressed = false;
    if (!action.IsPressed()) {
        pressedTime = 0;
        pressedCount = 0;
        return;
    }
    pressedTime -= Time::UnscaledDelta();
    if (pressedTime >= 0) return;
    repeadPressed = true;
    pressedTime = pressedCount++ == 0 ? firstPause : nextPause;
}

}  // namespace Zelk
