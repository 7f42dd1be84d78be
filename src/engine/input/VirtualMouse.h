#pragma once

#include "engine/input/Fwd.h"
#include "engine/input/InputBinding.h"
#include "engine/scene/Component.h"

namespace Engine {

/// A mouse that is moved by a gamepad or by code. The UI takes it for the mouse (see PointerSource), Input
/// does not know it. Away from the screen it is parked: it neither moves by itself nor presses anything.
/// Only the last one that was enabled works.
class VirtualMouse final : public Component {
public:
    static const Type<VirtualMouse> type;

    /// Null when no virtual mouse is enabled.
    static Ref<VirtualMouse> Current();

    /// In pixels from the lower left corner.
    Vector2 Position() const { return position; }
    /// The UI sees it from the next frame on, like all input.
    void SetPosition(Vector2 newPosition) { position = newPosition; }
    /// Presses or releases it by code. The gamepad can press it, too.
    void SetHeld(bool held) { isHeldByCode = held; }

    bool IsOnScreen() const;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class Input;
    friend class PointerSource;
    static void BeginFrame();
    static void Reset();
    /// The touch that it makes. Null while it presses nothing.
    static const Touch* TryGetTouch();
    void Move();

    // Saved.
    InputBinding move{"Gamepad/LeftStick"};
    InputBinding press{"Gamepad/A"};
    float pixelsPerSecond = 800;

    // This run only.
    Vector2 position{10000, 10000};
    bool isHeldByCode = false;
};

}  // namespace Engine
