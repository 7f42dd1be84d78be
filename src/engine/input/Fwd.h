#pragma once

#include <cstdint>

namespace Engine {

class Gamepad;
class Input;
class InputAction;
class InputActionMap;
class InputActions;
class InputBinding;
class InputPlayer;
class InputRecorder;
class PointerSource;
class VirtualMouse;
struct Composition;
struct InputEvent;
struct Touch;

enum class GamepadAxis : std::uint8_t;
enum class GamepadButton : std::uint8_t;
enum class Key : std::uint8_t;
enum class MouseButton : std::uint8_t;

}  // namespace Engine
