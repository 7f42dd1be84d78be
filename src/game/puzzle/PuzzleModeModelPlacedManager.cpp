#include "game/puzzle/PuzzleModeModelPlacedManager.h"

#include "engine/scene/SceneObject.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/ModelPartsBase.h"

using namespace Engine;

const Type<PuzzleModeModelPlacedManager> PuzzleModeModelPlacedManager::type{"PuzzleModeModelPlacedManager",
                                                                            Object::type};

void PuzzleModeModelPlacedManager::Clear() {
    isPlacedMap.clear();
    parts.clear();
    baseparts.clear();
}

void PuzzleModeModelPlacedManager::SetRoot(std::span<const Ref<ModelParts>> kitParts) {
    parts.assign(kitParts.begin(), kitParts.end());
}

void PuzzleModeModelPlacedManager::SetRoot(std::span<const Ref<ModelPartsBase>> kitBases) {
    baseparts.assign(kitBases.begin(), kitBases.end());
}

Ref<ModelParts> PuzzleModeModelPlacedManager::Find(std::string_view id) const {
    auto found = std::ranges::find_if(parts, [&](const auto& part) { return part && part->Id() == id; });
    return found == parts.end() ? nullptr : *found;
}

void PuzzleModeModelPlacedManager::AddPlaced(const Ref<ModelParts>& part) { isPlacedMap.insert(part->Id()); }
void PuzzleModeModelPlacedManager::RemovePlaced(const Ref<ModelParts>& part) {
    isPlacedMap.erase(part->Id());
}

bool PuzzleModeModelPlacedManager::IsPlaced(const Ref<ModelParts>& part, bool ignoreCurrentBase) const {
    if (!part) return false;
    if (!ignoreCurrentBase && curerntBase &&
        part == curerntBase->GetSceneObject()->TryGetComponent<ModelParts>())
        return true;
    return isPlacedMap.contains(part->Id());
}

bool PuzzleModeModelPlacedManager::IsPlacable(const Ref<ModelParts>& part) const {
    auto isPlaced = [this](const Ref<ModelParts>& other) { return IsPlaced(other); };
    return part && !IsPlaced(part) && std::ranges::none_of(part->Obstacles, isPlaced) &&
           std::ranges::all_of(part->Dependents, isPlaced);
}

bool PuzzleModeModelPlacedManager::IsNext(const Ref<ModelParts>& part) const {
    return IsPlacable(part) && IsCompleted(part) && part->ParentModelBase() == curerntBase;
}

bool PuzzleModeModelPlacedManager::IsCompleted(const Ref<ModelParts>& part) const {
    if (!part) return false;
    Ref<ModelPartsBase> base = part->GetSceneObject()->TryGetComponent<ModelPartsBase>();
    return !base || IsCompleted(base);
}

bool PuzzleModeModelPlacedManager::IsCompleted(const Ref<ModelPartsBase>& base,
                                               bool ignoreCurrentBase) const {
    return std::ranges::all_of(base->Parts(),
                               [&](const auto& part) { return IsPlaced(part, ignoreCurrentBase); });
}

bool PuzzleModeModelPlacedManager::IsCompletedAll() const {
    return std::ranges::all_of(baseparts, [this](const auto& base) { return IsCompleted(base, true); });
}
