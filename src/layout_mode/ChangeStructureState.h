#pragma once

#include "layout_mode/LayoutMode.h"

/// The player takes structures from the palette and puts them onto the layout.
class LayoutMode::ChangeStructureState final : public State {
private:
    Engine::Task<> OnInitializeAsync() override;
};
