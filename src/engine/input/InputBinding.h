#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Data.h"
#include "engine/math/Vector.h"

namespace Engine {

/// A control of some device, as files name it: "Keyboard/Space", "Mouse/Left", "Gamepad/A",
/// "Gamepad/LeftStick", or four of them that make a stick: {up: Keyboard/W, down: Keyboard/S, left:
/// Keyboard/A, right: Keyboard/D}. "Gamepad" is the one that was used last.
class InputBinding {
public:
    /// Reads as at rest.
    InputBinding() = default;
    /// Throws an ArgumentError when no control has that name.
    explicit InputBinding(std::string_view name);
    /// Fails with file and line.
    static InputBinding FromData(const Data& data);

    /// In the present frame. Buttons and triggers point to the right, with a length from 0 to 1.
    Vector2 Read() const;
    std::string ToText() const;
    Data ToData() const;

private:
    struct Control {
        enum class Kind : std::uint8_t { Key, MouseButton, GamepadButton, GamepadStick };
        Kind kind;
        std::uint8_t code;

        static Control FromName(std::string_view name);
        std::string Name() const;
        Vector2 Read() const;
    };

    /// None, one, or up, down, left and right.
    std::vector<Control> controls;
};

// For members of described classes.
inline void ReadPlain(InputBinding& value, const Data& data) { value = InputBinding::FromData(data); }
inline Data WritePlain(const InputBinding& value) { return value.ToData(); }

}  // namespace Engine
