#pragma once

#include "engine/base/Type.h"
#include "game/master_data/Fwd.h"
#include "game/master_data/RowText.h"

/// The railway company that runs a series.
struct MTrainCompany {
    std::int32_t TrainCompanyId = 0;
    std::int32_t CountryType = 0;
    MasterData::RowText Name_ja;
    MasterData::RowText Name_en;
    MasterData::RowText LogoImage;

    // In the player's language.
    const MasterData::RowText& GetName() const;

    // The game's rows. They never change.
    static const MasterData::Tables::MTrainCompanyTable& Table();
    /// Throws a KeyNotFoundError when there is no such row.
    static const MTrainCompany& FromId(std::int32_t id);

    static constexpr std::string_view tableName = "MTrainCompany";
    static constexpr auto primaryKey = &MTrainCompany::TrainCompanyId;
    static const Engine::Type<MTrainCompany> type;
};
