/*
 * Binds the columns of a train car to its members and serves the cars of the game's table. Name
 * and symbol are chosen by language on each call. Listing the cars also needs the table of series,
 * because a car does not hold its edition itself; a single lookup by id needs only the table of
 * cars and ignores the edition.
 */
#include "game/master_data/MTrain.h"

#include "game/master_data/detail/RowAccess.h"

using namespace MasterData;

const Engine::Type<MTrain> MTrain::type{"MTrain",
                                        {{"TrainId", &MTrain::TrainId},
                                         {"TrainSeriesId", &MTrain::TrainSeriesId},
                                         {"Rarity", &MTrain::Rarity},
                                         {"IsHead", &MTrain::IsHead},
                                         {"IsMiddle", &MTrain::IsMiddle},
                                         {"AutoSetId", &MTrain::AutoSetId},
                                         {"IsAlone", &MTrain::IsAlone},
                                         {"IsLocomotive", &MTrain::IsLocomotive},
                                         {"IsPantograph", &MTrain::IsPantograph},
                                         {"IsThirdrail", &MTrain::IsThirdrail},
                                         {"MotorType", &MTrain::MotorType},
                                         {"ConnectDirection", &MTrain::ConnectDirection},
                                         {"Symbol_ja", &MTrain::Symbol_ja},
                                         {"Symbol_en", &MTrain::Symbol_en},
                                         {"CountMax", &MTrain::CountMax},
                                         {"SellPrice", &MTrain::SellPrice},
                                         {"PeriodSellPrice", &MTrain::PeriodSellPrice},
                                         {"ModelName", &MTrain::ModelName},
                                         {"Name_ja", &MTrain::Name_ja},
                                         {"Name_en", &MTrain::Name_en},
                                         {"Thumbnail", &MTrain::Thumbnail},
                                         {"Priority", &MTrain::Priority}}};

const RowText& MTrain::GetName() const { return ChoiceLanguage(Name_ja, Name_en); }
const RowText& MTrain::GetSymbol() const { return ChoiceLanguage(Symbol_ja, Symbol_en); }

const Tables::MTrainTable& MTrain::Table() { return GameTable<MTrain>(); }
const MTrain& MTrain::FromId(std::int32_t id) { return Table().FindByTrainId(id); }

// Collects pointers to all cars, drops those of other editions and sorts the rest. The pointers
// are to the table's rows, so the vector may be changed freely without touching the data.
std::vector<const MTrain*> MTrain::All() {
    std::vector<const MTrain*> rows = ListRows<MTrain>();
    // Looks up the series of each car that is asked about. A TrainSeriesId without a series row
    // makes FromId throw, so one such car makes the whole list fail instead of being left out.
    auto edition = [](const MTrain& train) { return MTrainSeries::FromId(train.TrainSeriesId).Mini; };
    // Cars of one series are kept or dropped together, since they share its Mini. The Priority
    // that orders them is the car's own, not that of the series.
    return SortByPriority(MiniVersionExt::MiniVersionWhare(std::move(rows), edition));
}
