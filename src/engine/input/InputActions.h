#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Stream.h"
#include "engine/base/Type.h"
#include "engine/input/InputBinding.h"

namespace Engine {

/// Something that the player can do, whatever the device. Shared by its map and the code that reads it. Its
/// value stays the same within a frame; changes are told at the frame's beginning. At rest while its map is
/// not enabled. Of several controls the one that is moved furthest counts.
class InputAction {
public:
    InputAction(std::string_view map, std::string_view name, std::vector<InputBinding> bindings,
                bool isButton);

    const std::string& Name() const { return name; }
    /// "GamepadMode/Submit[Gamepad/A,Keyboard/Enter]".
    std::string ToText() const;

    /// At least half way. A button that was held before its map was enabled does not count until it has been
    /// let go.
    bool IsPressed() const { return isPressed; }
    bool WasPressedThisFrame() const { return isPressed && !wasPressed; }
    bool WasReleasedThisFrame() const { return !isPressed && wasPressed; }
    /// How far it is moved, 0 to 1.
    float Value() const;
    Vector2 Vector() const { return value; }

    /// It has left its rest.
    Observable<> OnStarted() const { return started; }
    /// A button was pressed; another action has a new value.
    Observable<> OnPerformed() const { return performed; }
    /// It is back at rest.
    Observable<> OnCanceled() const { return canceled; }

private:
    friend class InputActionMap;
    friend class InputActions;
    Vector2 Read() const;
    void BeginFrame(bool isEnabled);
    void TellChanges() const;
    /// Neither moved nor just let go.
    bool IsAtRest() const;

    std::string map;
    std::string name;
    std::vector<InputBinding> bindings;
    bool isButton;

    Vector2 value;
    Vector2 valueBefore;
    bool isPressed = false;
    bool wasPressed = false;
    bool awaitsRest = false;  // Held from before.
    Subject<> started;
    Subject<> performed;
    Subject<> canceled;
};

/// Actions that are enabled together. Works from the frame after it was enabled to the one after it was
/// disabled; each Enable needs a Disable.
class InputActionMap final : public std::enable_shared_from_this<InputActionMap> {
public:
    explicit InputActionMap(std::string_view name) : name(name) {}

    const std::string& Name() const { return name; }
    const std::vector<std::shared_ptr<InputAction>>& Actions() const { return actions; }
    void Enable();
    /// Takes back one Enable.
    void Disable();

private:
    friend class InputActions;
    bool IsAtRest() const;

    std::string name;
    std::vector<std::shared_ptr<InputAction>> actions;
    int users = 0;
};

/// An asset with the actions of a game, by map:
///
///     GamepadMode:
///       Submit: [Gamepad/A, Keyboard/Enter]           # a button
///       Move: {value: [Gamepad/LeftStick, {up: Keyboard/W, down: Keyboard/S, left: Keyboard/A, right: ...}]}
class InputActions final : public Object {
public:
    static const Type<InputActions> type;

    /// "Submit", or "GamepadMode/Submit" when several maps have one. Null when there is no such action.
    std::shared_ptr<InputAction> TryFindAction(std::string_view name) const;
    std::shared_ptr<InputActionMap> TryFindMap(std::string_view name) const;

    /// Fails with file and line.
    static Ref<InputActions> FromData(const Data& data);

private:
    friend class Input;
    static void BeginFrame();

    std::vector<std::shared_ptr<InputActionMap>> maps;
};

}  // namespace Engine
