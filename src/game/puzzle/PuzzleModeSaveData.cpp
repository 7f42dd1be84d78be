#include "game/puzzle/PuzzleModeSaveData.h"

#include "game/puzzle/ModelParts.h"
#include "game/puzzle/PuzzleModeModelPlacedManager.h"

using namespace Engine;

namespace {

/// Nobody would see what a part without a mesh does.
bool IsStep(const std::string& id) {
    const Ref<PuzzleModeModelPlacedManager>& registry = PuzzleModeModelPlacedManager::Instance();
    Ref<ModelParts> part = registry ? registry->Find(id) : nullptr;
    return part && !part->IsEmptyParts(true);
}

}  // namespace

bool PuzzleModeSaveData::HasUndo() {
    const Tab& tab = Current();
    return tab.placedCursor > 0 && IsStep(tab.placedParts[std::size_t(tab.placedCursor - 1)]);
}

bool PuzzleModeSaveData::HasRedo() {
    const Tab& tab = Current();
    return tab.placedCursor < int(tab.placedParts.size()) &&
           IsStep(tab.placedParts[std::size_t(tab.placedCursor)]);
}

void PuzzleModeSaveData::SetCurrentTab(std::string_view partsBase) {
    currentPartsBase = partsBase;
    CheckUndoRedo();
}

PuzzleModeSaveData::Tab& PuzzleModeSaveData::GetTab(std::string_view partsBase) {
    auto found = std::ranges::find(placed, partsBase, &Tab::partsBase);
    return found == placed.end() ? placed.emplace_back(std::string(partsBase)) : *found;
}

void PuzzleModeSaveData::Add(std::string_view parts) {
    Tab& tab = Current();
    tab.placedParts.resize(std::size_t(tab.placedCursor));
    tab.placedParts.emplace_back(parts);
    tab.placedCursor++;
    CheckUndoRedo();
}

std::string PuzzleModeSaveData::Undo() {
    Tab& tab = Current();
    std::string part = tab.placedParts.at(std::size_t(--tab.placedCursor));
    CheckUndoRedo();
    return part;
}

std::string PuzzleModeSaveData::Redo() {
    Tab& tab = Current();
    std::string part = tab.placedParts.at(std::size_t(tab.placedCursor++));
    CheckUndoRedo();
    return part;
}

void PuzzleModeSaveData::CheckUndoRedo() {
    onHasUndo.Set(HasUndo());
    onHasRedo.Set(HasRedo());
}
