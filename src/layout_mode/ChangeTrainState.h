#pragma once

#include "layout_mode/LayoutMode.h"

/// The player puts the train of one track together, from cars in the palette.
class LayoutMode::ChangeTrainState final : public State {
public:
    /// To be told before the state is entered.
    void SetTargetRail(const std::shared_ptr<IRail>& rail) { targetRail = rail; }

private:
    Engine::Task<> OnInitializeAsync() override;

    std::shared_ptr<IRail> targetRail;
};
