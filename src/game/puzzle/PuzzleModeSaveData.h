#pragma once

#include "engine/base/Stream.h"
#include "game/puzzle/Fwd.h"

/// What the player has placed, for undo and redo, apart for each tab. Lives as long as the puzzle, and is
/// never written to a file. Parts and sub-assemblies are named by their ids.
class PuzzleModeSaveData {
public:
    struct Tab {
        std::string partsBase;
        std::vector<std::string> placedParts;
        /// How many of them are placed; the others were taken back and can be placed again.
        int placedCursor = 0;
    };

    // Whether there is such a step in the current tab.
    Engine::ReadOnlyValue<bool> OnHasRedo() const { return onHasRedo; }
    Engine::ReadOnlyValue<bool> OnHasUndo() const { return onHasUndo; }
    bool HasUndo();
    bool HasRedo();

    void SetCurrentTab(std::string_view partsBase);
    /// An empty one when it was never used. The reference is good until the next call.
    Tab& GetTab(std::string_view partsBase);

    /// The part was placed. What could be placed again no longer can.
    void Add(std::string_view parts);
    /// The part to take back. Ask HasUndo first.
    std::string Undo();
    /// The part to place again. Ask HasRedo first.
    std::string Redo();
    /// Tells the listeners anew.
    void CheckUndoRedo();

private:
    Tab& Current() { return GetTab(currentPartsBase); }

    std::vector<Tab> placed;
    std::string currentPartsBase;
    Engine::ObservableValue<bool> onHasRedo;
    Engine::ObservableValue<bool> onHasUndo;
};
