#pragma once

#include "game/layout/building/CarryingHand.h"
#include "game/layout/building/PaletteState.h"
#include "zelk/input/Fwd.h"

/// The player takes structures from the palette and puts them onto the layout.
class LayoutMode::ChangeStructureState final : public PaletteState {
private:
    Engine::Task<> OnInitializeAsync() override;

    std::string GetName(int id) const override;
    void Start(PartsUI& item) override;
    std::string_view Move(PartsUI& item) override;
    void Keep(PartsUI& item) override;

    /// In degrees, as the last one stood. The first one turns its door to the player.
    float rotation = 180;
    CarryingHand hand;
    Engine::Ref<Zelk::InputActionWithHelp> rotateR;
    Engine::Ref<Zelk::InputActionWithHelp> rotateL;
    Engine::Ref<Zelk::InputActionWithHelp> zoomUp;
};
