/*
 * Acts out what a player does by sending events, waiting some frames and sending the events that
 * end it. Held and Finger send that end when they are destroyed, so the inner block of an action
 * decides when it is let go. Play reads a whole sequence into steps first, then runs them in order
 * through the same methods that other code can call directly.
 */
#include "engine/input/InputPlayer.h"

#include "engine/base/Data.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/detail/ControlNames.h"
#include "engine/input/detail/Words.h"

namespace Engine {
namespace {

using Kind = InputEvent::Kind;

/// Something that is held down, and let go even when the task is cancelled.
class Held {
public:
    Held(const InputEvent& down, InputEvent up) : up(std::move(up)) { Input::Send(down); }
    // A copy would let go a second time.
    Held(const Held&) = delete;
    ~Held() { Input::Send(up); }

    InputEvent up;
};

/// A finger that no other action uses.
class Finger {
public:
    // Members are initialised in the order of their declaration, so number has to stay declared
    // before touch, whose events use it.
    explicit Finger(Vector2 position)
        : number(TakeNumber()),
          touch({Kind::TouchDown, number, 0, {position.x, position.y, 0}},
                {Kind::TouchUp, number, 0, {position.x, position.y, 0}}) {}
    ~Finger() { taken &= ~(1u << number); }

    void Move(Vector2 position) {
        // The event that lifts the finger moves along, so that it is lifted where it was last and
        // not where it was put down.
        touch.up.value = {position.x, position.y, 0};
        Input::Send({Kind::TouchMove, number, 0, touch.up.value});
    }

private:
    // Finds the lowest number that is free in both places. The bits in taken cover fingers whose
    // touch has not taken effect yet, Input::Touches those that came from elsewhere. With bits 0
    // and 1 set and finger 2 touching, the result is 3.
    static int TakeNumber() {
        auto isTouching = [](int finger) {
            for (const Touch& touch : Input::Touches())
                if (touch.finger == finger) return true;
            return false;
        };
        int number = 0;
        while (taken >> number & 1 || isTouching(number)) number++;
        taken |= 1u << number;
        return number;
    }
    static inline unsigned taken = 0;

    int number;
    Held touch;
};

/// What is sent now is there in the next frame; in the update after that, all have reacted to it.
FrameWait WaitUntilSeen() { return WaitFrames(2); }

int UseGamepad() {
    // The connection sent below takes effect only in the next frame, so its number 0 is returned
    // directly instead of being asked for again.
    if (const auto& gamepad = Input::CurrentGamepad()) return gamepad->Id();
    Input::Send({Kind::GamepadConnect, 0, 0, {}, "Played Controller"});
    return 0;
}

Task<> MoveStick(GamepadAxis x, GamepadAxis y, Vector2 direction, int frames) {
    {
        int gamepad = UseGamepad();
        // The ending events leave out the value, which is then zero and puts the axis back to its
        // middle.
        Held right({Kind::GamepadMove, gamepad, int(x), {direction.x, 0, 0}},
                   {Kind::GamepadMove, gamepad, int(x)});
        Held up({Kind::GamepadMove, gamepad, int(y), {direction.y, 0, 0}},
                {Kind::GamepadMove, gamepad, int(y)});
        co_await WaitFrames(frames);
    }
    co_await WaitUntilSeen();
}

/// One line of a sequence: a wait, an event, or an action with its end.
struct Step {
    int frames = 0;
    std::optional<InputEvent> event = {};
    Function<Task<>()> action = {};
};

/// Numbers to the end of the line; empty when something else stands there.
std::optional<std::vector<float>> TryReadNumbers(std::string_view line) {
    std::vector<float> numbers;
    for (std::string_view word = Detail::TakeWord(line); !word.empty(); word = Detail::TakeWord(line)) {
        // The new element is filled in place. A line with nothing left gives an empty list, not a
        // failure, which "press Escape" depends on.
        if (!ParseNumber(word, numbers.emplace_back())) return std::nullopt;
    }
    return numbers;
}

/// The number at that place, which may be left out.
int FramesOr(int usual, const std::vector<float>& numbers, std::size_t place) {
    // Clamped before the conversion, because a float beyond the range of int has no defined
    // result. -5 becomes 0 and 2.7 becomes 2.
    return place < numbers.size() ? int(std::clamp(numbers[place], 0.0f, 1e6f)) : usual;
}

Step ReadStep(std::string_view line) {
    std::string_view rest = line;
    std::string_view verb = Detail::TakeWord(rest);
    std::string_view name = verb == "press" || verb == "stick" ? Detail::TakeWord(rest) : "";
    std::optional<std::vector<float>> numbers = TryReadNumbers(rest);
    // A word that is no number, such as "down" in "touch 0 down 640 360", means that the line can
    // only be an event.
    if (!numbers) return {.event = InputEvent::FromText(line)};
    const std::vector<float>& n = *numbers;
    // One number more than needed is the length in frames: "tap 640 360" lasts 1 frame, "tap 640
    // 360 5" lasts 5.
    auto has = [&](std::size_t count) { return n.size() == count || n.size() == count + 1; };

    if (verb == "wait" && n.size() == 1) return {.frames = FramesOr(0, n, 0)};
    // The actions run after this function has returned. Capturing by value copies the vector
    // behind the reference n, so they keep their own numbers.
    if (verb == "tap" && has(2))
        return {.action = [=] { return InputPlayer::Tap({n[0], n[1]}, FramesOr(1, n, 2)); }};
    if (verb == "drag" && has(4))
        return {.action = [=] { return InputPlayer::Drag({n[0], n[1]}, {n[2], n[3]}, FramesOr(10, n, 4)); }};
    if (verb == "stick" && name == "left" && n.size() == 3)
        return {.action = [=] { return InputPlayer::MoveLeftStick({n[0], n[1]}, FramesOr(0, n, 2)); }};
    if (verb == "stick" && name == "right" && n.size() == 3)
        return {.action = [=] { return InputPlayer::MoveRightStick({n[0], n[1]}, FramesOr(0, n, 2)); }};
    if (verb == "press" && has(0)) {
        if (auto key = Detail::TryFindControl<Key>(name))
            return {.action = [=] { return InputPlayer::Press(*key, FramesOr(1, n, 0)); }};
        if (name.starts_with("Gamepad/"))
            if (auto button = Detail::TryFindControl<GamepadButton>(name.substr(8)))
                return {.action = [=] { return InputPlayer::Press(*button, FramesOr(1, n, 0)); }};
    }
    // Events with nothing but numbers, such as "wheel 0 1", arrive here too. So does an action
    // with a wrong count, like "tap 5", for which FromText throws.
    return {.event = InputEvent::FromText(line)};
}

std::vector<Step> ReadSteps(std::string_view sequence, const std::string& file) {
    std::vector<Step> steps;
    // Counts skipped lines as well, so that the number in an error is the line's place in the
    // text.
    for (int number = 1; !sequence.empty(); number++) {
        std::size_t end = std::min(sequence.find('\n'), sequence.size());
        std::string_view line = sequence.substr(0, end);
        // The last line may lack a line break; the cut then removes just what is there.
        sequence.remove_prefix(std::min(end + 1, sequence.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.empty() || line[0] == '#') continue;
        try {
            steps.push_back(ReadStep(line));
        } catch (const FormatError& error) {
            throw FormatError((file.empty() ? "line " : file + ":") + std::to_string(number) + ": " +
                              error.what());
        }
    }
    return steps;
}

}  // namespace

// The inner block lifts the finger before the last wait. Without it the finger would stay down
// through that wait, and the task would end before the game had seen it lifted.
Task<> InputPlayer::Tap(Vector2 position, int frames) {
    {
        Finger finger(position);
        co_await WaitFrames(frames);
    }
    co_await WaitUntilSeen();
}

Task<> InputPlayer::Drag(Vector2 from, Vector2 to, int frames) {
    {
        Finger finger(from);
        // Waiting comes before moving, so that the finger is first seen at its start. From x 100
        // to 500 in 20 frames it goes 20 pixels a step, 120 first and exactly 500 last. With 0
        // frames nothing is divided and the finger does not move.
        for (int i = 1; i <= frames; i++) {
            co_await WaitFrames(1);
            finger.Move(Mix(from, to, float(i) / float(frames)));
        }
        co_await WaitFrames(1);
    }
    co_await WaitUntilSeen();
}

Task<> InputPlayer::Press(Key key, int frames) {
    {
        Held held({Kind::KeyDown, 0, int(key)}, {Kind::KeyUp, 0, int(key)});
        co_await WaitFrames(frames);
    }
    co_await WaitUntilSeen();
}

Task<> InputPlayer::Press(GamepadButton button, int frames) {
    {
        // Asked once, so that pressing and letting go reach the same gamepad even if another
        // becomes the current one meanwhile.
        int gamepad = UseGamepad();
        Held held({Kind::GamepadDown, gamepad, int(button)}, {Kind::GamepadUp, gamepad, int(button)});
        co_await WaitFrames(frames);
    }
    co_await WaitUntilSeen();
}

Task<> InputPlayer::MoveLeftStick(Vector2 direction, int frames) {
    return MoveStick(GamepadAxis::LeftX, GamepadAxis::LeftY, direction, frames);
}
Task<> InputPlayer::MoveRightStick(Vector2 direction, int frames) {
    return MoveStick(GamepadAxis::RightX, GamepadAxis::RightY, direction, frames);
}

Task<> InputPlayer::Type(std::string text) {
    Input::Send({Kind::Typed, 0, 0, {}, text});
    co_await WaitUntilSeen();
}

// The strings are taken by value because a coroutine that is suspended may outlive those of its
// caller.
Task<> InputPlayer::Play(std::string sequence, std::string file) {
    std::vector<Step> steps = ReadSteps(sequence, file);
    for (const Step& step : steps) {
        // Sending does not wait, so events on successive lines fall into the same frame until a
        // "wait" parts them. An action, however, is over and seen before the next step begins.
        if (step.event) Input::Send(*step.event);
        if (step.frames > 0) co_await WaitFrames(step.frames);
        if (step.action) co_await step.action();
    }
    co_await WaitUntilSeen();
}

Task<> InputPlayer::PlayFile(std::string path) { co_await Play(Files::Read(path), path); }

}  // namespace Engine
