#pragma once

#include <span>

#include "engine/input/Controls.h"
#include "engine/input/Touch.h"

namespace Engine {

/// The pointers that a UI reacts to: fingers, the mouse and, while it is on the screen, the virtual mouse in
/// its place. Presses are touches, with a finger id of their own for each pointer; the mouse position also
/// serves for hovering. Can be replaced, by a UI that only some pointers may reach, and by tests.
class PointerSource {
public:
    virtual ~PointerSource() = default;
    virtual std::span<const Touch> Touches() const;
    virtual Vector2 MousePosition() const;
    virtual bool IsHeld(MouseButton button) const;
    virtual bool WasPressed(MouseButton button) const;
    virtual bool WasReleased(MouseButton button) const;
    virtual Vector2 Wheel() const;

    static PointerSource& Current();
    /// Null brings back the usual one. The caller keeps a source of its own alive.
    static void Replace(PointerSource* source);
};

}  // namespace Engine
