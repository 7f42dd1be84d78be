#pragma once

#include "game/layout/LayoutMode.h"

/// The player chooses the time of day.
class LayoutMode::ChangeEnvState final : public State {
private:
    void OnInitialize() override;
    void ChangeEnvTime(LayoutTime time);
};
