#pragma once

#include <set>
#include <span>

#include "game/puzzle/Fwd.h"
#include "zelk/core/objects/SingletonUtil.h"

/// Knows which parts of the kit are placed, and says which may be placed now. There is one for the whole run;
/// each puzzle clears it first.
///
/// The sub-assembly that the player works on counts as placed itself, so that its parts can be put onto it.
/// Only questions with `ignoreCurrentBase` do without that.
class PuzzleModeModelPlacedManager final : public Engine::Object {
public:
    static const Engine::Type<PuzzleModeModelPlacedManager> type;
    /// Null when the program quits.
    static const Engine::Ref<PuzzleModeModelPlacedManager>& Instance() {
        return Zelk::SingletonUtil::Require<PuzzleModeModelPlacedManager>();
    }

    /// Forgets the kit and what of it was placed.
    void Clear();
    void SetRoot(std::span<const Engine::Ref<ModelParts>> kitParts);
    void SetRoot(std::span<const Engine::Ref<ModelPartsBase>> kitBases);
    void SetCurrentBase(const Engine::Ref<ModelPartsBase>& base) { curerntBase = base; }
    const Engine::Ref<ModelPartsBase>& CurrentBase() const { return curerntBase; }

    /// Null when the kit has no such part.
    Engine::Ref<ModelParts> Find(std::string_view id) const;

    void AddPlaced(const Engine::Ref<ModelParts>& part);
    void RemovePlaced(const Engine::Ref<ModelParts>& part);
    bool IsPlaced(const Engine::Ref<ModelParts>& part, bool ignoreCurrentBase = false) const;
    /// It is not placed, nothing is in its way, and all that it stands on is there.
    bool IsPlacable(const Engine::Ref<ModelParts>& part) const;
    /// The player can put it on now: it is finished as well, and goes onto what he works on.
    bool IsNext(const Engine::Ref<ModelParts>& part) const;

    /// All parts of the sub-assembly that this part is are placed; true for any other part, and false for
    /// null.
    bool IsCompleted(const Engine::Ref<ModelParts>& part) const;
    bool IsCompleted(const Engine::Ref<ModelPartsBase>& base, bool ignoreCurrentBase = false) const;
    /// The kit is finished.
    bool IsCompletedAll() const;

private:
    std::set<std::string, std::less<>> isPlacedMap;  // Ids.
    std::vector<Engine::Ref<ModelParts>> parts;
    std::vector<Engine::Ref<ModelPartsBase>> baseparts;
    Engine::Ref<ModelPartsBase> curerntBase;
};
