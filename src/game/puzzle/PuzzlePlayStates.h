#pragma once

#include "game/puzzle/PuzzleMode.h"
#include "game/puzzle/PuzzlePartsUI.h"

// The states of the puzzle while the kit is put together. What the player does there is in the controller.

/// The screen stays covered until the kit lies in the tray. Without a kit the player is told, and led back.
class PuzzleMode::GameReadyState final : public State {
    void OnInitialize() override;
    Engine::Task<> Open();
};

/// The player takes parts out of the tray, turns the model, and puts them on.
class PuzzleMode::GameState final : public State {
    void OnInitialize() override;
    void InitializeButtons();
    void InitializeTray();
    Engine::Task<> AskToLeave();
    /// The name of the part in the player's hand, in place of the buttons; or those again, for null.
    void ShowHeld(const PuzzleModePartsUI::PartsUI* held);
};

/// He looks more closely.
class PuzzleMode::ZoomModeState final : public State {
    void OnInitialize() override;
    void Begin();
};

/// He looks at the picture on the box.
class PuzzleMode::ViewState final : public State {
    void OnInitialize() override;
    void Show();
};

/// Never entered: hides what only the finished kit needs.
class PuzzleMode::DummyState final : public State {
    void OnInitialize() override;
};
