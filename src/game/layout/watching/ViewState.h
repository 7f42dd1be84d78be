#pragma once

#include "game/layout/LayoutMode.h"

/// Looks at the layout from above, where the player can move the view, or from one of the places that the
/// base offers. Every layout opens in this state.
class LayoutMode::ViewState final : public State {
public:
    /// Goes on to the next place.
    void NextCamera();

private:
    void OnInitialize() override;
    void LookDown();

    /// The one that looks down is the first.
    std::vector<Engine::Ref<Engine::VirtualCamera>> cameras;
    int index = -1;
};
