#pragma once

#include "engine/base/Type.h"
#include "game/master_data/Fwd.h"
#include "game/master_data/RowText.h"

/// A series of cars that run together, and what the gallery tells about it.
struct MTrainSeries {
    std::int32_t TrainSeriesId = 0;
    std::int32_t Priority = 0;
    std::int32_t Mini = 0;  // Edition of the series and all its cars.
    std::int32_t TrainCompanyId = 0;
    std::int32_t Rarity = 0;
    MasterData::RowText TrainRoute_ja;  // The line that it runs on.
    MasterData::RowText TrainRoute_en;
    MasterData::RowText Name_ja;
    MasterData::RowText Name_en;
    std::int32_t ServiceStart = 0;  // A year.
    std::int32_t ServiceEnd = 0;
    std::int32_t IsHighSpeedRail = 0;  // Only for layouts that allow it.
    MasterData::RowText PowerSystem_ja;
    MasterData::RowText PowerSystem_en;
    MasterData::RowText MaxSpeed = "80";  // Kilometres an hour.
    MasterData::RowText Description_ja;
    MasterData::RowText Description_en;
    MasterData::RowText Thumbnail;

    /// 60 when MaxSpeed is no whole number.
    std::int32_t IntMaxSpeed() const;

    // In the player's language.
    const MasterData::RowText& GetName() const;
    const MasterData::RowText& GetTrainRoute() const;
    const MasterData::RowText& GetPowerSystem() const;
    const MasterData::RowText& GetDescription() const;

    // The game's rows. They never change.
    static const MasterData::Tables::MTrainSeriesTable& Table();
    /// Throws a KeyNotFoundError when there is no such row.
    static const MTrainSeries& FromId(std::int32_t id);
    /// Those of this edition, by Priority.
    static std::vector<const MTrainSeries*> All();

    static constexpr std::string_view tableName = "MTrainSeries";
    static constexpr auto primaryKey = &MTrainSeries::TrainSeriesId;
    static const Engine::Type<MTrainSeries> type;
};
