#include "engine/input/Gamepad.h"

#include <algorithm>

namespace Engine {
namespace {

/// Nothing below the first, all of it above the second.
float TakePlayOut(float length, float rest, float end) {
    return std::clamp((length - rest) / (end - rest), 0.0f, 1.0f);
}

Vector2 Stick(Vector2 raw) { return Normalized(raw) * TakePlayOut(Length(raw), 0.15f, 0.95f); }
float Trigger(float raw) { return TakePlayOut(raw, 0.05f, 0.95f); }

}  // namespace

GamepadKind Gamepad::Kind() const {
    auto isCalled = [this](const char* word) { return name.find(word) != std::string::npos; };
    if (isCalled("DualSense") || isCalled("DualShock")) return GamepadKind::PlayStation;
    return isCalled("Switch") ? GamepadKind::Switch : GamepadKind::Xbox;
}

bool Gamepad::IsHeld(GamepadButton button) const { return buttons.IsHeld(button); }
bool Gamepad::WasPressed(GamepadButton button) const { return buttons.WasPressed(button); }
bool Gamepad::WasReleased(GamepadButton button) const { return buttons.WasReleased(button); }

Vector2 Gamepad::LeftStick() const { return Stick({Axis(GamepadAxis::LeftX), Axis(GamepadAxis::LeftY)}); }
Vector2 Gamepad::RightStick() const { return Stick({Axis(GamepadAxis::RightX), Axis(GamepadAxis::RightY)}); }

Vector2 Gamepad::Directions() const {
    auto difference = [this](GamepadButton plus, GamepadButton minus) {
        return float(IsHeld(plus)) - float(IsHeld(minus));
    };
    return Normalized(Vector2{difference(GamepadButton::Right, GamepadButton::Left),
                              difference(GamepadButton::Up, GamepadButton::Down)});
}

float Gamepad::LeftTrigger() const { return Trigger(Axis(GamepadAxis::LeftTrigger)); }
float Gamepad::RightTrigger() const { return Trigger(Axis(GamepadAxis::RightTrigger)); }

}  // namespace Engine
