#pragma once

#include <string>
#include <string_view>

#include "engine/math/Vector.h"

namespace Engine {

/// One thing that a device reports. Whatever comes in, from the system, from a recording or from a test,
/// comes as these, and takes effect at the beginning of the next frame: see Input::Send.
///
/// Each has a readable form of one line, "touch 0 down 640 360". Positions are in pixels from the lower left
/// corner.
struct InputEvent {
    enum class Kind {
        TouchDown,
        TouchMove,
        TouchUp,
        TouchCancel,
        MouseMove,
        MouseDown,
        MouseUp,
        /// Notches: y is positive away from the player, x to the right.
        Wheel,
        KeyDown,
        KeyUp,
        /// What the player writes: text, "\b" to erase, "\n" to end.
        Typed,
        /// What an input method is putting together, see Input::Composed: its text, the beginning of the
        /// chosen part, and that part's length.
        Composing,
        GamepadConnect,
        GamepadDisconnect,
        GamepadDown,
        GamepadUp,
        /// From -1 to 1, right and up are positive; triggers from 0 to 1.
        GamepadMove,
        /// Degrees per second around the axes of the picture.
        Turn,
        /// In units of the earth's gravity; (0, -1, 0) for an upright device at rest.
        Acceleration,
        /// The program no longer hears of anything: all that is held is let go.
        ReleaseAll,
    };

    Kind kind = Kind::ReleaseAll;
    /// The finger or the gamepad.
    int device = 0;
    /// The Key, MouseButton, GamepadButton or GamepadAxis.
    int control = 0;
    Vector3 value = {};
    /// What was typed, or the gamepad's name.
    std::string text = {};

    std::string ToText() const;
    /// Throws a FormatError when the line is no event.
    static InputEvent FromText(std::string_view line);
};

}  // namespace Engine
