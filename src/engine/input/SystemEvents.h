#pragma once

#include "engine/math/Shapes.h"

namespace Engine {

/// Where the system's events come in: those of hands go to Input, those of window and program to Application.
class SystemEvents {
public:
    /// Takes in what has happened since the last call. Input does it in each frame. Without a window nothing
    /// comes.
    static void Poll();
    /// Between two frames: waits while Application can rest. No time has passed then.
    static void Rest();

    // See Input and Motion.
    static void BeginTyping(const Rect& where);
    static void MoveTyping(const Rect& where);
    static void EndTyping();
    static bool HasGyroscope();
    static void SetMotionEnabled(bool enabled);
};

}  // namespace Engine
