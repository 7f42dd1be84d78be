#pragma once

#include "engine/cameras/Fwd.h"
#include "game/puzzle/PuzzleMode.h"
#include "zelk/core/tokens/ControlToken.h"

// The states of the puzzle after the last part.

/// Tells the player his time, and remembers the best one.
class PuzzleMode::ResultModeState final : public State {
    void OnInitialize() override;
    Engine::Task<> ShowResult();
    void BringToMiddle();
    void GotoResultPreState();
    Engine::Task<> GotoResultState();
    Engine::Task<> GotoFinishView();

    std::shared_ptr<Zelk::IControlToken> particle;
};

/// The player flies around the finished kit, and takes pictures of it.
class PuzzleMode::CompleteState final : public State {
    void OnInitialize() override;
    void GotoFinish();
    Engine::Task<> TakePicture();
};
