#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Object.h"
#include "engine/base/Stream.h"
#include "engine/input/Controls.h"
#include "engine/input/Fwd.h"
#include "engine/input/Touch.h"

namespace Engine {

/// The text that an input method shows while the player looks for the right letters. Counted in characters.
struct Composition {
    std::string text;
    /// What the method is changing now. Without a length it is the place of the caret.
    int first = 0;
    int count = 0;

    bool operator==(const Composition&) const = default;
};

/// What the player's hands do in the present frame. Everything here stands still from the beginning of the
/// frame to its end, and each press is seen: one that is shorter than a frame is let go in the next.
/// Positions are in pixels from the lower left corner. Main thread only.
///
/// The virtual mouse does not show here: see PointerSource.
class Input {
public:
    /// In the order in which they began. The mouse's left button is one, too.
    static std::span<const Touch> Touches();

    static Vector2 MousePosition();
    /// In notches; y is positive away from the player.
    static Vector2 Wheel();

    static bool IsHeld(MouseButton button);
    static bool IsHeld(Key key);
    /// In this frame.
    static bool WasPressed(MouseButton button);
    static bool WasPressed(Key key);
    static bool WasReleased(MouseButton button);
    static bool WasReleased(Key key);

    /// In seconds. A double click does no more than a click: until then a second press of the same key, or in
    /// the same place, only reaches what the first one has reached.
    static constexpr double doubleClick = 0.5;
    /// Whether the last press may act on that: ask right before. Null stands for a way back, which no second
    /// press reaches, as there may be another one behind it.
    static bool TryPress(const Ref<Object>& thing);
    /// The same for what is selected. That can be seen, so who is quick means it, unless his first press has
    /// led back or closed something.
    static bool TrySubmit(const Ref<Object>& thing);
    /// The press there has become a drag: the next one is no second press.
    static void ForgetPress(Vector2 place);

    /// What was written in this frame, "\b" for each character to erase and "\n" for the end of a line.
    static const std::string& Typed();
    /// What is being written with several keys to a letter. It is not written yet, and may still change.
    static const Composition& Composed();
    /// From now on keys write and move no actions. On a phone, shows the keyboard beside the text.
    static void BeginTyping(const Rect& where);
    /// Where the next letter will stand: an input method shows its suggestions there.
    static void MoveTyping(const Rect& caret);
    static void EndTyping();
    static bool IsTyping();

    /// Those that are connected, in the order in which they came.
    static const std::vector<std::shared_ptr<Gamepad>>& Gamepads();
    /// The one that was used last. Null when no gamepad is connected.
    static const std::shared_ptr<Gamepad>& CurrentGamepad();

    /// For the next frame, after what was sent before.
    static void Send(InputEvent event);
    /// Everything that takes effect, at the moment when it does.
    static Observable<const InputEvent*> OnEvent();
    /// Events that lead from a state of rest to the present one.
    static std::vector<InputEvent> Snapshot();

    /// For tests: as if nothing had ever come in.
    static void Reset();

private:
    static void BeginFrame();
    static const class FrameStep frameStep;
};

}  // namespace Engine
