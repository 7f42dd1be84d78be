/*
 * Turns names such as "Gamepad/A" into a kind and a code, and reads that pair from the input of
 * the present frame as a vector. A binding holds no control, one, or four, and this count alone
 * decides how reading and writing treat it. Four stand in the order up, down, left, right, which
 * loading, reading and saving all rely on.
 */
#include "engine/input/InputBinding.h"

#include "engine/base/Errors.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "engine/input/detail/ControlNames.h"

namespace Engine {
namespace {

/// Parts of a gamepad that are no buttons.
struct Stick {
    std::string_view name;
    Vector2 (*read)(const Gamepad& gamepad);
};
// A control of kind GamepadStick keeps its place in this table as its code, and both Name and Read
// index with it. Triggers fill only x, as buttons do, so that the length of the vector is how far
// they are pulled.
constexpr Stick sticks[] = {
    {"LeftStick", [](const Gamepad& gamepad) { return gamepad.LeftStick(); }},
    {"RightStick", [](const Gamepad& gamepad) { return gamepad.RightStick(); }},
    {"Directions", [](const Gamepad& gamepad) { return gamepad.Directions(); }},
    {"LeftTrigger", [](const Gamepad& gamepad) { return Vector2{gamepad.LeftTrigger(), 0}; }},
    {"RightTrigger", [](const Gamepad& gamepad) { return Vector2{gamepad.RightTrigger(), 0}; }},
};

constexpr const char* directions[] = {"up", "down", "left", "right"};

}  // namespace

InputBinding::Control InputBinding::Control::FromName(std::string_view name) {
    // Without a slash, find gives npos, which is cut to the name's size: "Gamepad" becomes the
    // device "Gamepad" and an empty control. The second cut keeps substr from throwing for a start
    // beyond the end.
    std::size_t end = std::min(name.find('/'), name.size());
    std::string_view device = name.substr(0, end);
    std::string_view control = name.substr(std::min(end + 1, name.size()));
    if (device == "Keyboard")
        if (auto key = Detail::TryFindControl<Key>(control)) return {Kind::Key, std::uint8_t(*key)};
    if (device == "Mouse")
        if (auto button = Detail::TryFindControl<MouseButton>(control))
            return {Kind::MouseButton, std::uint8_t(*button)};
    if (device == "Gamepad") {
        if (auto button = Detail::TryFindControl<GamepadButton>(control))
            return {Kind::GamepadButton, std::uint8_t(*button)};
        // Buttons were tried first, so a stick is looked for only when no button has the name. The
        // pointer difference is the index in the table: "Directions" gives 2.
        for (const Stick& stick : sticks)
            if (stick.name == control) return {Kind::GamepadStick, std::uint8_t(&stick - sticks)};
    }
    throw ArgumentError("'" + std::string(name) + "' names no control of a keyboard, mouse or gamepad");
}

std::string InputBinding::Control::Name() const {
    switch (kind) {
        case Kind::Key:
            return "Keyboard/" + std::string(Detail::NameOf(Key(code)));
        case Kind::MouseButton:
            return "Mouse/" + std::string(Detail::NameOf(MouseButton(code)));
        case Kind::GamepadButton:
            return "Gamepad/" + std::string(Detail::NameOf(GamepadButton(code)));
        case Kind::GamepadStick:
            return "Gamepad/" + std::string(sticks[code].name);
    }
    return {};
}

Vector2 InputBinding::Control::Read() const {
    const Gamepad* gamepad = Input::CurrentGamepad().get();
    switch (kind) {
        case Kind::Key:
            // While the player writes text, keys read as at rest, so that a typed W does not also
            // move something. Mouse and gamepad are not held back.
            return {float(Input::IsHeld(Key(code)) && !Input::IsTyping()), 0};
        case Kind::MouseButton:
            return {float(Input::IsHeld(MouseButton(code))), 0};
        case Kind::GamepadButton:
            return {float(gamepad && gamepad->IsHeld(GamepadButton(code))), 0};
        case Kind::GamepadStick:
            return gamepad ? sticks[code].read(*gamepad) : Vector2();
    }
    return {};
}

InputBinding::InputBinding(std::string_view name) : controls{Control::FromName(name)} {}

InputBinding InputBinding::FromData(const Data& data) {
    InputBinding binding;
    auto add = [&](const Data& control) {
        try {
            binding.controls.push_back(Control::FromName(control.AsText()));
        } catch (const ArgumentError& error) {
            control.Fail(error.what());
        }
    };
    // The directions are asked for in the table's order, whatever their order in the map, so that
    // the indexes in Read hold.
    if (data.IsMap())
        for (const char* direction : directions) add(data.Get(direction));
    else if (!data.IsNone())
        add(data);
    return binding;
}

Vector2 InputBinding::Read() const {
    if (controls.empty()) return {};
    if (controls.size() == 1) return controls[0].Read();
    auto moved = [this](int direction) { return Length(controls[direction].Read()); };
    // Opposite directions cancel out. Up and right held together give (1, 1) with length 1.41,
    // which is cut to about (0.71, 0.71); shorter vectors stay as they are.
    Vector2 value = {moved(3) - moved(2), moved(0) - moved(1)};
    // Two keys at once go no faster than one.
    return Length(value) > 1 ? Normalized(value) : value;
}

std::string InputBinding::ToText() const {
    std::string text;
    for (const Control& control : controls) text += (text.empty() ? "" : "+") + control.Name();
    return text;
}

Data InputBinding::ToData() const {
    if (controls.empty()) return {};
    if (controls.size() == 1) return Data::Text(controls[0].Name());
    Data map = Data::Map();
    for (std::size_t i = 0; i < controls.size(); i++) map.Add(directions[i], Data::Text(controls[i].Name()));
    return map;
}

}  // namespace Engine
