#pragma once

#include "engine/base/Type.h"
#include "game/master_data/Fwd.h"
#include "game/master_data/RowText.h"

/// A board that a player builds a layout on.
struct MLayoutBase {
    std::int32_t LayoutBaseId = 0;  // Saved layouts are kept under this.
    std::int32_t Priority = 0;
    std::int32_t Mini = 0;  // Edition.
    std::int32_t Rarity = 0;
    std::int32_t PossibleHighSpeedRail = 0;  // Cars of high-speed series may run here.
    MasterData::RowText Name_ja;
    MasterData::RowText Name_en;
    std::int32_t CountMax = 0;
    std::int32_t SellPrice = 0;
    std::int32_t PeriodSellPrice = 0;
    MasterData::RowText ModelName;  // Its scene. "structuredata_" and this name its first layout.
    MasterData::RowText Description;
    MasterData::RowText Thumbnail;  // Its picture, or the name of its first layout.
    std::int32_t MaxTrainNum = 0;

    // In the player's language.
    const MasterData::RowText& GetName() const;

    // The game's rows. They never change.
    static const MasterData::Tables::MLayoutBaseTable& Table();
    /// Throws a KeyNotFoundError when there is no such row.
    static const MLayoutBase& FromId(std::int32_t id);
    /// Those of this edition, by Priority.
    static std::vector<const MLayoutBase*> All();

    static constexpr std::string_view tableName = "MLayoutBase";
    static constexpr auto primaryKey = &MLayoutBase::LayoutBaseId;
    static const Engine::Type<MLayoutBase> type;
};
