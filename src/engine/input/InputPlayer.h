#pragma once

#include <string>
#include <string_view>

#include "engine/base/Task.h"
#include "engine/input/Controls.h"

namespace Engine {

/// Plays like a player: what play tests drive the game with. Each task ends when the game has seen the end of
/// the action. Positions are in pixels from the lower left corner.
class InputPlayer {
public:
    /// With the next free finger, so that several can be at work.
    static Task<> Tap(Vector2 position, int frames = 1);
    /// Moves evenly, one step in each frame.
    static Task<> Drag(Vector2 from, Vector2 to, int frames = 10);
    static Task<> Press(Key key, int frames = 1);
    // On the current gamepad; without one, a new one is connected.
    static Task<> Press(GamepadButton button, int frames = 1);
    /// Holds a stick and lets it go. LeftX or LeftY means the left one.
    static Task<> MoveLeftStick(Vector2 direction, int frames);
    static Task<> MoveRightStick(Vector2 direction, int frames);
    /// Into what is being written; "\b" erases.
    static Task<> Type(std::string text);

    /// Plays a recording, frame by frame as it was, or a sequence written by hand:
    ///
    ///     # Opens the menu.
    ///     tap 640 360
    ///     wait 30
    ///     drag 100 200 500 200 20
    ///     press Escape
    ///     press Gamepad/A
    ///     stick left 1 0 60
    ///     touch 0 down 640 360
    ///
    /// The last word of an action, its length in frames, may be left out. A line that makes no sense throws a
    /// FormatError with file and line before anything is played.
    static Task<> Play(std::string sequence, std::string file = "");
    static Task<> PlayFile(std::string path);
};

}  // namespace Engine
