/*
 * Binds the columns of a structure category to its members, picks its name by language and gives
 * access to the game's rows. Lookups by id go to the table, while the full list is sorted
 * separately for display order.
 */
#include "game/master_data/MStructureCategory.h"

#include "game/master_data/detail/RowAccess.h"

using namespace MasterData;

const Engine::Type<MStructureCategory> MStructureCategory::type{
    "MStructureCategory",
    {{"StructureCategoryId", &MStructureCategory::StructureCategoryId},
     {"Name_ja", &MStructureCategory::Name_ja},
     {"Name_en", &MStructureCategory::Name_en},
     {"Priority", &MStructureCategory::Priority},
     {"TrainNearable", &MStructureCategory::TrainNearable}}};

const RowText& MStructureCategory::GetName() const { return ChoiceLanguage(Name_ja, Name_en); }

const Tables::MStructureCategoryTable& MStructureCategory::Table() { return GameTable<MStructureCategory>(); }
const MStructureCategory& MStructureCategory::FromId(std::int32_t id) {
    return Table().FindByStructureCategoryId(id);
}
// Categories have no edition column, so no row is filtered out. A category may therefore be listed
// though no structure of this edition belongs to it.
std::vector<const MStructureCategory*> MStructureCategory::All() {
    return SortByPriority(ListRows<MStructureCategory>());
}
