#pragma once

#include "layout_mode/LayoutMode.h"

/// Building: the player takes what stands on the layout, moves, turns or deletes it, and goes on to the
/// palettes and the time of day. Leaving it saves the layout.
class LayoutMode::EditState final : public State {
private:
    void OnInitialize() override;
};
