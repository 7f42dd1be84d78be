#pragma once

#include "engine/base/Type.h"
#include "game/master_data/Fwd.h"
#include "game/master_data/RowText.h"

/// A group of structures in the palette.
struct MStructureCategory {
    std::int32_t StructureCategoryId = 0;
    MasterData::RowText Name_ja;
    MasterData::RowText Name_en;
    std::int32_t Priority = 0;
    std::int32_t TrainNearable = 0;  // Above 0: may stand closer to the rails.

    // In the player's language.
    const MasterData::RowText& GetName() const;

    // The game's rows. They never change.
    static const MasterData::Tables::MStructureCategoryTable& Table();
    /// Throws a KeyNotFoundError when there is no such row.
    static const MStructureCategory& FromId(std::int32_t id);
    /// By Priority.
    static std::vector<const MStructureCategory*> All();

    static constexpr std::string_view tableName = "MStructureCategory";
    static constexpr auto primaryKey = &MStructureCategory::StructureCategoryId;
    static const Engine::Type<MStructureCategory> type;
};
