#pragma once

#include "engine/base/Type.h"
#include "game/master_data/Fwd.h"
#include "game/master_data/RowText.h"

/// A group of puzzles, the first thing that is chosen.
struct MPlamoModeScene {
    std::int32_t PlamoModeSceneId = 0;
    std::int32_t Mini = 0;  // Edition.
    std::int32_t Priority = 0;
    std::int32_t TrainSeriesId = 0;
    MasterData::RowText SceneName_ja;
    MasterData::RowText SceneName_en;
    MasterData::RowText Thumbnail;

    // In the player's language.
    const MasterData::RowText& GetSceneName() const;

    // The game's rows. They never change.
    static const MasterData::Tables::MPlamoModeSceneTable& Table();
    /// Throws a KeyNotFoundError when there is no such row.
    static const MPlamoModeScene& FromId(std::int32_t id);
    /// Those of this edition, by Priority.
    static std::vector<const MPlamoModeScene*> All();

    static constexpr std::string_view tableName = "MPlamoModeScene";
    static constexpr auto primaryKey = &MPlamoModeScene::PlamoModeSceneId;
    static const Engine::Type<MPlamoModeScene> type;
};
