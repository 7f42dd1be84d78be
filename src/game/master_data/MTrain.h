#pragma once

#include "engine/base/Type.h"
#include "game/master_data/Fwd.h"
#include "game/master_data/RowText.h"

/// A kind of train car. Its series says in which edition of the game it is.
struct MTrain {
    std::int32_t TrainId = 0;
    std::int32_t TrainSeriesId = 0;
    std::int32_t Rarity = 0;
    std::int32_t IsHead = 0;    // May lead a train.
    std::int32_t IsMiddle = 0;  // May run between other cars.
    /// The car that ends the train while this one is alone in it. 0: this one, turned around.
    std::int32_t AutoSetId = 0;
    std::int32_t IsAlone = 0;
    std::int32_t IsLocomotive = 0;
    std::int32_t IsPantograph = 0;
    std::int32_t IsThirdrail = 0;
    std::int32_t MotorType = 0;
    std::int32_t ConnectDirection = 0;
    MasterData::RowText Symbol_ja;  // A short label for lists of cars.
    MasterData::RowText Symbol_en;
    std::int32_t CountMax = 0;
    std::int32_t SellPrice = 0;
    std::int32_t PeriodSellPrice = 0;
    MasterData::RowText ModelName;  // Begins with "train_", or the car is not offered.
    MasterData::RowText Name_ja;
    MasterData::RowText Name_en;
    MasterData::RowText Thumbnail;
    std::int32_t Priority = 0;

    // In the player's language.
    const MasterData::RowText& GetName() const;
    const MasterData::RowText& GetSymbol() const;

    // The game's rows. They never change.
    static const MasterData::Tables::MTrainTable& Table();
    /// Throws a KeyNotFoundError when there is no such row.
    static const MTrain& FromId(std::int32_t id);
    /// Those of this edition, by Priority.
    static std::vector<const MTrain*> All();

    static constexpr std::string_view tableName = "MTrain";
    static constexpr auto primaryKey = &MTrain::TrainId;
    static const Engine::Type<MTrain> type;
};
