#pragma once

#include <string>

#include "engine/input/Controls.h"
#include "engine/input/detail/ButtonStates.h"
#include "engine/math/Vector.h"

namespace Engine {

enum class GamepadKind { Xbox, PlayStation, Switch };

/// A gamepad in the present frame. Shared by Input and its callers; one that was unplugged reads as at rest.
/// Sticks and triggers rest at 0 and reach 1, whatever the play of the device.
class Gamepad {
public:
    int Id() const { return id; }
    /// Contains "DualSense", "DualShock" or "Switch" for the controllers of these families.
    const std::string& Name() const { return name; }
    /// By its name; what is unknown is like an Xbox controller.
    GamepadKind Kind() const;
    bool IsConnected() const { return isConnected; }

    bool IsHeld(GamepadButton button) const;
    bool WasPressed(GamepadButton button) const;
    bool WasReleased(GamepadButton button) const;

    Vector2 LeftStick() const;
    Vector2 RightStick() const;
    Vector2 Directions() const;
    float LeftTrigger() const;
    float RightTrigger() const;

private:
    friend class Input;
    friend struct InputState;
    float Axis(GamepadAxis axis) const { return axes[int(axis)]; }

    int id = 0;
    std::string name;
    bool isConnected = true;
    Detail::ButtonStates<14> buttons;
    float axes[6] = {};
};

}  // namespace Engine
