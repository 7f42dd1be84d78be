/*
 * Binds the columns of a train series to its members, chooses its texts by language and serves the
 * rows of the game's table. The top speed is stored as text and turned into a number only when
 * asked for, with a fallback for text that is not usable. The list of series holds only this
 * edition, but a lookup by id finds series of others too, which the list of cars relies on to read
 * their edition.
 */
#include "game/master_data/MTrainSeries.h"

#include "engine/base/Text.h"
#include "game/master_data/detail/RowAccess.h"

using namespace MasterData;

// IntMaxSpeed is a method among data members: its value is worked out from MaxSpeed, so there is
// nothing to store for it.
const Engine::Type<MTrainSeries> MTrainSeries::type{"MTrainSeries",
                                                    {{"TrainSeriesId", &MTrainSeries::TrainSeriesId},
                                                     {"Priority", &MTrainSeries::Priority},
                                                     {"Mini", &MTrainSeries::Mini},
                                                     {"TrainCompanyId", &MTrainSeries::TrainCompanyId},
                                                     {"Rarity", &MTrainSeries::Rarity},
                                                     {"TrainRoute_ja", &MTrainSeries::TrainRoute_ja},
                                                     {"TrainRoute_en", &MTrainSeries::TrainRoute_en},
                                                     {"Name_ja", &MTrainSeries::Name_ja},
                                                     {"Name_en", &MTrainSeries::Name_en},
                                                     {"ServiceStart", &MTrainSeries::ServiceStart},
                                                     {"ServiceEnd", &MTrainSeries::ServiceEnd},
                                                     {"IsHighSpeedRail", &MTrainSeries::IsHighSpeedRail},
                                                     {"PowerSystem_ja", &MTrainSeries::PowerSystem_ja},
                                                     {"PowerSystem_en", &MTrainSeries::PowerSystem_en},
                                                     {"MaxSpeed", &MTrainSeries::MaxSpeed},
                                                     {"IntMaxSpeed", &MTrainSeries::IntMaxSpeed},
                                                     {"Description_ja", &MTrainSeries::Description_ja},
                                                     {"Description_en", &MTrainSeries::Description_en},
                                                     {"Thumbnail", &MTrainSeries::Thumbnail}}};

// Reads MaxSpeed anew on each call. The default text "80" gives 80, and spaces around a number do
// not matter.
std::int32_t MTrainSeries::IntMaxSpeed() const {
    std::int64_t speed = 0;
    bool isNumber = Engine::ParseNumber(Engine::Trim(MaxSpeed), speed);
    // The text is read into 64 bits so that a number too large for the result can be told apart
    // and replaced. 3000000000, for example, is above the 32-bit limit of 2147483647 and gives 60;
    // without the range check the cast would turn it into a negative speed.
    return isNumber && std::in_range<std::int32_t>(speed) ? std::int32_t(speed) : 60;
}

const RowText& MTrainSeries::GetName() const { return ChoiceLanguage(Name_ja, Name_en); }
const RowText& MTrainSeries::GetTrainRoute() const { return ChoiceLanguage(TrainRoute_ja, TrainRoute_en); }
const RowText& MTrainSeries::GetPowerSystem() const { return ChoiceLanguage(PowerSystem_ja, PowerSystem_en); }
const RowText& MTrainSeries::GetDescription() const { return ChoiceLanguage(Description_ja, Description_en); }

const Tables::MTrainSeriesTable& MTrainSeries::Table() { return GameTable<MTrainSeries>(); }
const MTrainSeries& MTrainSeries::FromId(std::int32_t id) { return Table().FindByTrainSeriesId(id); }
std::vector<const MTrainSeries*> MTrainSeries::All() { return ListEdition<MTrainSeries>(); }
