#pragma once

#include "engine/ui/UiComponent.h"

/// Fills its parent, but leaves the lower edge to the gamepad's hints while the player uses a gamepad: for
/// what stands at the bottom of a screen.
class AboveGamepadHints final : public Engine::UiComponent {
public:
    static const Engine::Type<AboveGamepadHints> type;
    static constexpr float rowHeight = 92;  // Of the hints.

private:
    void OnUpdate() override;

    // Saved.
    /// Of hints. More may lie over what is away then.
    int mostRows = 2;

    // This run only.
    int rowsBelow = 0;
};
