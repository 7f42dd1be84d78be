#pragma once

#include <cstdint>

#include "engine/base/Value.h"

namespace Engine {

/// A key by its place on the keyboard, named after what is printed there in America, so that W, A, S and D
/// lie together everywhere. The numbers are those of the USB standard. The back key of phones is Escape.
enum class Key : std::uint8_t {
    // clang-format off
    None = 0,
    A = 4, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9, Digit0,
    Enter, Escape, Backspace, Tab, Space, Minus, Equals, LeftBracket, RightBracket, Backslash,
    Semicolon = 51, Quote, Backquote, Comma, Period, Slash, CapsLock,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    PrintScreen, ScrollLock, Pause, Insert, Home, PageUp, Delete, End, PageDown, Right, Left, Down, Up,
    KeypadEnter = 88,
    LeftControl = 224, LeftShift, LeftAlt, LeftSuper, RightControl, RightShift, RightAlt, RightSuper,
    // clang-format on
};

enum class MouseButton : std::uint8_t { Left, Right, Middle };

/// By the letters of an Xbox controller; on others, what means the same: A is the cross on a PlayStation
/// controller, and the button marked A on a Switch controller.
enum class GamepadButton : std::uint8_t {
    // clang-format off
    A, B, X, Y, LeftShoulder, RightShoulder, LeftStickPress, RightStickPress, Select, Start,
    Up, Down, Left, Right,
    // clang-format on
};

enum class GamepadAxis : std::uint8_t { LeftX, LeftY, RightX, RightY, LeftTrigger, RightTrigger };

// clang-format off
template <>
inline const EnumerationNames<Key> enumerationNames<Key>{{
    {"A", Key::A}, {"B", Key::B}, {"C", Key::C}, {"D", Key::D}, {"E", Key::E}, {"F", Key::F},
    {"G", Key::G}, {"H", Key::H}, {"I", Key::I}, {"J", Key::J}, {"K", Key::K}, {"L", Key::L},
    {"M", Key::M}, {"N", Key::N}, {"O", Key::O}, {"P", Key::P}, {"Q", Key::Q}, {"R", Key::R},
    {"S", Key::S}, {"T", Key::T}, {"U", Key::U}, {"V", Key::V}, {"W", Key::W}, {"X", Key::X},
    {"Y", Key::Y}, {"Z", Key::Z}, {"Digit1", Key::Digit1}, {"Digit2", Key::Digit2},
    {"Digit3", Key::Digit3}, {"Digit4", Key::Digit4}, {"Digit5", Key::Digit5}, {"Digit6", Key::Digit6},
    {"Digit7", Key::Digit7}, {"Digit8", Key::Digit8}, {"Digit9", Key::Digit9}, {"Digit0", Key::Digit0},
    {"Enter", Key::Enter}, {"Escape", Key::Escape}, {"Backspace", Key::Backspace}, {"Tab", Key::Tab},
    {"Space", Key::Space}, {"Minus", Key::Minus}, {"Equals", Key::Equals},
    {"LeftBracket", Key::LeftBracket}, {"RightBracket", Key::RightBracket}, {"Backslash", Key::Backslash},
    {"Semicolon", Key::Semicolon}, {"Quote", Key::Quote}, {"Backquote", Key::Backquote},
    {"Comma", Key::Comma}, {"Period", Key::Period}, {"Slash", Key::Slash}, {"CapsLock", Key::CapsLock},
    {"F1", Key::F1}, {"F2", Key::F2}, {"F3", Key::F3}, {"F4", Key::F4}, {"F5", Key::F5}, {"F6", Key::F6},
    {"F7", Key::F7}, {"F8", Key::F8}, {"F9", Key::F9}, {"F10", Key::F10}, {"F11", Key::F11},
    {"F12", Key::F12}, {"PrintScreen", Key::PrintScreen}, {"ScrollLock", Key::ScrollLock},
    {"Pause", Key::Pause}, {"Insert", Key::Insert}, {"Home", Key::Home}, {"PageUp", Key::PageUp},
    {"Delete", Key::Delete}, {"End", Key::End}, {"PageDown", Key::PageDown}, {"Right", Key::Right},
    {"Left", Key::Left}, {"Down", Key::Down}, {"Up", Key::Up}, {"KeypadEnter", Key::KeypadEnter},
    {"LeftControl", Key::LeftControl}, {"LeftShift", Key::LeftShift}, {"LeftAlt", Key::LeftAlt},
    {"LeftSuper", Key::LeftSuper}, {"RightControl", Key::RightControl}, {"RightShift", Key::RightShift},
    {"RightAlt", Key::RightAlt}, {"RightSuper", Key::RightSuper},
}};
template <>
inline const EnumerationNames<MouseButton> enumerationNames<MouseButton>{{
    {"Left", MouseButton::Left}, {"Right", MouseButton::Right}, {"Middle", MouseButton::Middle},
}};
template <>
inline const EnumerationNames<GamepadButton> enumerationNames<GamepadButton>{{
    {"A", GamepadButton::A}, {"B", GamepadButton::B}, {"X", GamepadButton::X}, {"Y", GamepadButton::Y},
    {"LeftShoulder", GamepadButton::LeftShoulder}, {"RightShoulder", GamepadButton::RightShoulder},
    {"LeftStickPress", GamepadButton::LeftStickPress}, {"RightStickPress", GamepadButton::RightStickPress},
    {"Select", GamepadButton::Select}, {"Start", GamepadButton::Start}, {"Up", GamepadButton::Up},
    {"Down", GamepadButton::Down}, {"Left", GamepadButton::Left}, {"Right", GamepadButton::Right},
}};
template <>
inline const EnumerationNames<GamepadAxis> enumerationNames<GamepadAxis>{{
    {"LeftX", GamepadAxis::LeftX}, {"LeftY", GamepadAxis::LeftY}, {"RightX", GamepadAxis::RightX},
    {"RightY", GamepadAxis::RightY}, {"LeftTrigger", GamepadAxis::LeftTrigger},
    {"RightTrigger", GamepadAxis::RightTrigger},
}};
// clang-format on

}  // namespace Engine
