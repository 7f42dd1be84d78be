/*
 * Binds the columns of a railway company to its members, picks its name by language and finds
 * companies by id in the game's table.
 */
#include "game/master_data/MTrainCompany.h"

#include "game/master_data/detail/RowAccess.h"

using namespace MasterData;

const Engine::Type<MTrainCompany> MTrainCompany::type{"MTrainCompany",
                                                      {{"TrainCompanyId", &MTrainCompany::TrainCompanyId},
                                                       {"CountryType", &MTrainCompany::CountryType},
                                                       {"Name_ja", &MTrainCompany::Name_ja},
                                                       {"Name_en", &MTrainCompany::Name_en},
                                                       {"LogoImage", &MTrainCompany::LogoImage}}};

const RowText& MTrainCompany::GetName() const { return ChoiceLanguage(Name_ja, Name_en); }

const Tables::MTrainCompanyTable& MTrainCompany::Table() { return GameTable<MTrainCompany>(); }
// A series row holds such an id in TrainCompanyId. The lookup disregards editions, as a company
// has no column for them.
const MTrainCompany& MTrainCompany::FromId(std::int32_t id) { return Table().FindByTrainCompanyId(id); }
