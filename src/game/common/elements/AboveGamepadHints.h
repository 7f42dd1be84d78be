#pragma once

#include "engine/ui/UiComponent.h"

/// Fills its parent, but leaves the lower edge to the gamepad's hints while the player uses a gamepad: for
/// what stands at the bottom of a screen.
class AboveGamepadHints final : public Engine::UiComponent {
public:
    static const Engine::Type<AboveGamepadHints> type;

private:
    void OnUpdate() override;
    bool isLifted = false;
};
