#pragma once

#include "engine/base/Type.h"
#include "game/master_data/Fwd.h"
#include "game/master_data/RowText.h"

/// Something that a player can put on a layout: a house, a tree, a person.
struct MStructure {
    std::int32_t StructureId = 0;  // Saved layouts name it by this.
    std::int32_t Rarity = 0;
    std::int32_t Mini = 0;  // Edition.
    std::int32_t StructureCategoryId = 0;
    std::int32_t Priority = 0;
    MasterData::RowText Name_ja;
    MasterData::RowText Name_en;
    std::int32_t CountMax = 0;
    std::int32_t SellPrice = 0;
    std::int32_t PeriodSellPrice = 0;
    MasterData::RowText ModelName;
    MasterData::RowText Thumbnail;
    MasterData::RowText Description_ja;
    MasterData::RowText Description_en;
    std::int32_t Cost = 0;  // Of one. A layout adds them up.

    // In the player's language.
    const MasterData::RowText& GetName() const;
    const MasterData::RowText& GetDescription() const;

    // The game's rows. They never change.
    static const MasterData::Tables::MStructureTable& Table();
    /// Throws a KeyNotFoundError when there is no such row.
    static const MStructure& FromId(std::int32_t id);
    /// Those of this edition, by Priority.
    static std::vector<const MStructure*> All();

    static constexpr std::string_view tableName = "MStructure";
    static constexpr auto primaryKey = &MStructure::StructureId;
    static const Engine::Type<MStructure> type;
};
