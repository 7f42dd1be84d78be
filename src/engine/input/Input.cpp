#include "engine/input/Input.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/input/Gamepad.h"
#include "engine/input/InputActions.h"
#include "engine/input/InputEvent.h"
#include "engine/input/Motion.h"
#include "engine/input/SystemEvents.h"
#include "engine/input/VirtualMouse.h"
#include "engine/scene/FrameLoop.h"

namespace Engine {

using Kind = InputEvent::Kind;

struct InputState {
    struct Press {
        Kind kind = Kind::ReleaseAll;
        int control = 0;
        Vector2 place;  // Of a finger or a mouse.
        double time = 0;
    };

    std::vector<InputEvent> waiting;
    std::vector<Touch> touches;
    Vector2 mousePosition;
    Vector2 wheel;
    Detail::ButtonStates<3> mouse;
    Detail::ButtonStates<256> keys;
    std::string typed;
    Composition composed;
    Rect caret;
    bool isTyping = false;
    std::vector<std::shared_ptr<Gamepad>> gamepads;
    std::shared_ptr<Gamepad> currentGamepad;
    Subject<const InputEvent*> events;
    Press press;               // The last one.
    Press reached;             // The last one that has reached something, if nothing else was pressed since.
    Ref<Object> reachedThing;  // Null for a way back, and when it is gone.

    void BeginFrame();
    void ApplyWaiting();
    void NotePress(const InputEvent& event);
    bool IsQuickPress() const;
    void Reach(const Ref<Object>& thing) {
        reached = press;
        reachedThing = thing;
    }
    // All of these answer false when the event has to wait for the next frame, because this one already shows
    // something else of the same finger or button.
    bool TryApply(const InputEvent& event);
    bool TryTouch(int finger, Kind kind, Vector2 position);
    bool TryMoveMouse(Vector2 position);
    bool TryPressMouse(MouseButton button, bool isHeld);
    bool TryReleaseAll();
    bool TryUseGamepad(const InputEvent& event);

    void Connect(int id, const std::string& name);
    void Disconnect(Gamepad& gamepad);
    std::vector<InputEvent> Snapshot() const;

    static InputState& Present() {
        static auto* state = new InputState;
        return *state;
    }
};

void InputState::BeginFrame() {
    std::erase_if(touches, [](const Touch& touch) { return touch.IsOver(); });
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
    }
    wheel = {};
    mouse.BeginFrame();
    keys.BeginFrame();
    typed.clear();
    for (const auto& gamepad : gamepads) gamepad->buttons.BeginFrame();
}

void InputState::ApplyWaiting() {
    std::size_t done = 0;
    while (done < waiting.size() && TryApply(waiting[done])) {
        // A listener may send more.
        InputEvent event = std::move(waiting[done++]);
        NotePress(event);
        Log::Guard("An event of the input", [&] { events.Push(&event); });
    }
    waiting.erase(waiting.begin(), waiting.begin() + std::ptrdiff_t(done));
}

void InputState::NotePress(const InputEvent& event) {
    bool isMouse = event.kind == Kind::MouseDown;
    if (!isMouse && event.kind != Kind::TouchDown && event.kind != Kind::KeyDown &&
        event.kind != Kind::GamepadDown)
        return;
    // Who has pressed something else meanwhile knows where he is.
    if (event.kind != press.kind || event.control != press.control) reached = {};
    press = {event.kind, event.control, isMouse ? mousePosition : event.value.Xy(), Time::UnscaledNow()};
}

bool InputState::IsQuickPress() const {
    constexpr float nearby = 1 / 24.f;  // Of the screen's height.
    double pause = press.time - reached.time;
    return pause > 0 && pause < Input::doubleClick && press.kind == reached.kind &&
           press.control == reached.control &&
           Distance(press.place, reached.place) < nearby * float(Device::Current().ScreenSize().height);
}

bool InputState::TryApply(const InputEvent& event) {
    Vector2 position = event.value.Xy();
    switch (event.kind) {
        case Kind::TouchDown:
        case Kind::TouchMove:
        case Kind::TouchUp:
        case Kind::TouchCancel:
            return TryTouch(event.device, event.kind, position);
        case Kind::MouseMove:
            return TryMoveMouse(position);
        case Kind::MouseDown:
        case Kind::MouseUp:
            return TryPressMouse(MouseButton(event.control), event.kind == Kind::MouseDown);
        case Kind::Wheel:
            wheel += position;
            return true;
        case Kind::KeyDown:
        case Kind::KeyUp:
            return keys.TrySet(event.control, event.kind == Kind::KeyDown);
        case Kind::Typed:
            typed += event.text;
            return true;
        case Kind::Composing:
            if (isTyping) composed = {event.text, int(event.value.x), int(event.value.y)};
            return true;
        case Kind::GamepadConnect:
            Connect(event.device, event.text);
            return true;
        case Kind::GamepadDisconnect:
        case Kind::GamepadDown:
        case Kind::GamepadUp:
        case Kind::GamepadMove:
            return TryUseGamepad(event);
        case Kind::Turn:
        case Kind::Acceleration:
            Motion::Apply(event);
            return true;
        case Kind::ReleaseAll:
            return TryReleaseAll();
    }
    return true;
}

bool InputState::TryTouch(int finger, Kind kind, Vector2 position) {
    auto touch = std::ranges::find(touches, finger, &Touch::finger);
    if (kind == Kind::TouchDown) {
        if (touch != touches.end()) return !touch->IsOver();
        touches.push_back({finger, TouchPhase::Began, position, {}, Time::UnscaledNow()});
        return true;
    }
    if (touch == touches.end() || touch->IsOver()) return true;
    if (touch->phase == TouchPhase::Began) return false;
    if (kind == Kind::TouchCancel) {
        touch->phase = TouchPhase::Cancelled;
        return true;
    }
    touch->phase = kind == Kind::TouchUp ? TouchPhase::Ended : TouchPhase::Moved;
    touch->delta += position - touch->position;
    touch->position = position;
    return true;
}

bool InputState::TryMoveMouse(Vector2 position) {
    if (!TryTouch(Touch::mouse, Kind::TouchMove, position)) return false;
    mousePosition = position;
    return true;
}

bool InputState::TryPressMouse(MouseButton button, bool isHeld) {
    if (!mouse.TrySet(button, isHeld)) return false;
    // The left button and its touch always change together.
    if (button == MouseButton::Left)
        TryTouch(Touch::mouse, isHeld ? Kind::TouchDown : Kind::TouchUp, mousePosition);
    return true;
}

bool InputState::TryReleaseAll() {
    auto hasBegun = [](const Touch& touch) { return touch.phase == TouchPhase::Began; };
    if (std::ranges::any_of(touches, hasBegun) || !keys.TryReleaseAll() || !mouse.TryReleaseAll())
        return false;
    for (const auto& gamepad : gamepads)
        if (!gamepad->buttons.TryReleaseAll()) return false;
    for (const auto& gamepad : gamepads) std::ranges::fill(gamepad->axes, 0.0f);
    for (Touch& touch : touches)
        if (!touch.IsOver()) touch.phase = TouchPhase::Cancelled;
    return true;
}

bool InputState::TryUseGamepad(const InputEvent& event) {
    auto found = std::ranges::find(gamepads, event.device, &Gamepad::id);
    if (found == gamepads.end()) return true;
    Gamepad& gamepad = **found;
    if (event.kind == Kind::GamepadDisconnect) {
        gamepad.isConnected = false;
        gamepad.buttons = {};
        std::ranges::fill(gamepad.axes, 0.0f);
        if (currentGamepad == *found) currentGamepad = nullptr;
        gamepads.erase(found);
        if (!currentGamepad && !gamepads.empty()) currentGamepad = gamepads.back();
        return true;
    }
    bool isMove = event.kind == Kind::GamepadMove;
    // A stick that lies a little askew is no use.
    auto isPushed = [](float way) { return std::abs(way) > 0.5f; };
    if (isMove) {
        if (isPushed(event.value.x) && !isPushed(gamepad.axes[event.control])) reached = {};
        gamepad.axes[event.control] = event.value.x;
    } else if (!gamepad.buttons.TrySet(event.control, event.kind == Kind::GamepadDown)) {
        return false;
    }
    if (isMove ? isPushed(event.value.x) : event.kind == Kind::GamepadDown) currentGamepad = *found;
    return true;
}

void InputState::Connect(int id, const std::string& name) {
    auto found = std::ranges::find(gamepads, id, &Gamepad::id);
    if (found == gamepads.end()) found = gamepads.insert(gamepads.end(), std::make_shared<Gamepad>());
    (*found)->id = id;
    (*found)->name = name;
    if (!currentGamepad) currentGamepad = *found;
}

std::vector<InputEvent> InputState::Snapshot() const {
    std::vector<InputEvent> events;
    auto add = [&](Kind kind, int device, int control, Vector2 value = {}) {
        events.push_back({kind, device, control, {value.x, value.y, 0}});
    };
    add(Kind::MouseMove, 0, 0, mousePosition);
    for (int button = 0; button < 3; button++)
        if (mouse.IsHeld(button)) add(Kind::MouseDown, 0, button);
    for (const Touch& touch : touches)
        if (touch.IsFinger() && !touch.IsOver()) add(Kind::TouchDown, touch.finger, 0, touch.position);
    for (int key = 0; key < 256; key++)
        if (keys.IsHeld(key)) add(Kind::KeyDown, 0, key);
    for (const auto& gamepad : gamepads) {
        events.push_back({Kind::GamepadConnect, gamepad->id, 0, {}, gamepad->name});
        for (const auto& [name, button] : enumerationNames<GamepadButton>.names)
            if (gamepad->IsHeld(button)) add(Kind::GamepadDown, gamepad->id, int(button));
        for (const auto& [name, axis] : enumerationNames<GamepadAxis>.names)
            if (gamepad->Axis(axis) != 0)
                add(Kind::GamepadMove, gamepad->id, int(axis), {gamepad->Axis(axis), 0});
    }
    return events;
}

void Input::BeginFrame() {
    SystemEvents::Poll();
    InputState& state = InputState::Present();
    state.BeginFrame();
    state.ApplyWaiting();
    Motion::BeginFrame();
    VirtualMouse::BeginFrame();
    InputActions::BeginFrame();
}
const FrameStep Input::frameStep(FrameMoment::Input, 0, BeginFrame);

std::span<const Touch> Input::Touches() { return InputState::Present().touches; }
Vector2 Input::MousePosition() { return InputState::Present().mousePosition; }
Vector2 Input::Wheel() { return InputState::Present().wheel; }

bool Input::IsHeld(MouseButton button) { return InputState::Present().mouse.IsHeld(button); }
bool Input::IsHeld(Key key) { return InputState::Present().keys.IsHeld(key); }
bool Input::WasPressed(MouseButton button) { return InputState::Present().mouse.WasPressed(button); }
bool Input::WasPressed(Key key) { return InputState::Present().keys.WasPressed(key); }
bool Input::WasReleased(MouseButton button) { return InputState::Present().mouse.WasReleased(button); }
bool Input::WasReleased(Key key) { return InputState::Present().keys.WasReleased(key); }

bool Input::TryPress(const Ref<Object>& thing) {
    InputState& state = InputState::Present();
    if (state.IsQuickPress() && (!thing || thing != state.reachedThing)) return false;
    state.Reach(thing);
    return true;
}

bool Input::TrySubmit(const Ref<Object>& thing) {
    InputState& state = InputState::Present();
    if (state.IsQuickPress() && !state.reachedThing) return false;
    state.Reach(thing);
    return true;
}

void Input::ForgetPress(Vector2 place) {
    InputState& state = InputState::Present();
    if (state.reached.place == place) state.reached = {};
}

const std::string& Input::Typed() { return InputState::Present().typed; }
const Composition& Input::Composed() { return InputState::Present().composed; }
bool Input::IsTyping() { return InputState::Present().isTyping; }

void Input::BeginTyping(const Rect& where) {
    InputState::Present().isTyping = true;
    InputState::Present().caret = where;
    SystemEvents::BeginTyping(where);
}

void Input::MoveTyping(const Rect& caret) {
    // It is asked for in each frame, and telling the system takes a while.
    if (std::exchange(InputState::Present().caret, caret) != caret) SystemEvents::MoveTyping(caret);
}

void Input::EndTyping() {
    InputState::Present().isTyping = false;
    InputState::Present().composed = {};
    SystemEvents::EndTyping();
}

const std::vector<std::shared_ptr<Gamepad>>& Input::Gamepads() { return InputState::Present().gamepads; }
const std::shared_ptr<Gamepad>& Input::CurrentGamepad() { return InputState::Present().currentGamepad; }

void Input::Send(InputEvent event) { InputState::Present().waiting.push_back(std::move(event)); }
Observable<const InputEvent*> Input::OnEvent() { return InputState::Present().events; }
std::vector<InputEvent> Input::Snapshot() { return InputState::Present().Snapshot(); }

void Input::Reset() {
    InputState::Present() = InputState();
    Motion::Reset();
    VirtualMouse::Reset();
}

}  // namespace Engine
