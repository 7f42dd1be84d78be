/*
 * Binds the columns of a structure to its members and gives access to the rows of the game's
 * table. A row keeps both languages side by side, and the getters choose between them. Queries go
 * through Table(), which is the one way to the rows for a lookup by id.
 */
#include "game/master_data/MStructure.h"

#include "game/master_data/detail/RowAccess.h"

using namespace MasterData;

// A new member needs an entry here as well, or code that goes through the type does not know it.
const Engine::Type<MStructure> MStructure::type{"MStructure",
                                                {{"StructureId", &MStructure::StructureId},
                                                 {"Rarity", &MStructure::Rarity},
                                                 {"Mini", &MStructure::Mini},
                                                 {"StructureCategoryId", &MStructure::StructureCategoryId},
                                                 {"Priority", &MStructure::Priority},
                                                 {"Name_ja", &MStructure::Name_ja},
                                                 {"Name_en", &MStructure::Name_en},
                                                 {"CountMax", &MStructure::CountMax},
                                                 {"SellPrice", &MStructure::SellPrice},
                                                 {"PeriodSellPrice", &MStructure::PeriodSellPrice},
                                                 {"ModelName", &MStructure::ModelName},
                                                 {"Thumbnail", &MStructure::Thumbnail},
                                                 {"Description_ja", &MStructure::Description_ja},
                                                 {"Description_en", &MStructure::Description_en},
                                                 {"Cost", &MStructure::Cost}}};

// Nothing is cached: the language is chosen anew on each call, so a text that a caller keeps does
// not follow a later change of language.
const RowText& MStructure::GetName() const { return ChoiceLanguage(Name_ja, Name_en); }
const RowText& MStructure::GetDescription() const { return ChoiceLanguage(Description_ja, Description_en); }

const Tables::MStructureTable& MStructure::Table() { return GameTable<MStructure>(); }
// StructureId is the primary key, and the table finds it by halving its sorted keys, not by
// walking over the rows.
const MStructure& MStructure::FromId(std::int32_t id) { return Table().FindByStructureId(id); }
std::vector<const MStructure*> MStructure::All() { return ListEdition<MStructure>(); }
