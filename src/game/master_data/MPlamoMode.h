#pragma once

#include "engine/base/Type.h"
#include "game/master_data/Fwd.h"
#include "game/master_data/RowText.h"

/// A model kit at one difficulty: a puzzle.
struct MPlamoMode {
    std::int32_t PlamoModeId = 0;  // Best times are kept under this.
    std::int32_t PlamoModeSceneId = 0;
    std::int32_t Priority = 0;
    MasterData::RowText Name_ja;
    MasterData::RowText Name_en;
    MasterData::RowText SceneName;  // Empty while the puzzle cannot be played yet.
    MasterData::RowText Thumbnail;
    std::int32_t NextPlamoModeId = 0;
    std::int32_t Difficulty = 0;  // 1 easy, 2 normal, 3 hard.

    // In the player's language.
    const MasterData::RowText& GetName() const;

    // The game's rows. They never change.
    static const MasterData::Tables::MPlamoModeTable& Table();
    /// Throws a KeyNotFoundError when there is no such row.
    static const MPlamoMode& FromId(std::int32_t id);
    /// Of every edition, by Priority.
    static std::vector<const MPlamoMode*> All();

    static constexpr std::string_view tableName = "MPlamoMode";
    static constexpr auto primaryKey = &MPlamoMode::PlamoModeId;
    static const Engine::Type<MPlamoMode> type;
};
