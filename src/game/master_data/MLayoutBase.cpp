#include "game/master_data/MLayoutBase.h"

#include "game/master_data/detail/RowAccess.h"

using namespace MasterData;

const Engine::Type<MLayoutBase> MLayoutBase::type{
    "MLayoutBase",
    {{"LayoutBaseId", &MLayoutBase::LayoutBaseId},
     {"Priority", &MLayoutBase::Priority},
     {"Mini", &MLayoutBase::Mini},
     {"Rarity", &MLayoutBase::Rarity},
     {"PossibleHighSpeedRail", &MLayoutBase::PossibleHighSpeedRail},
     {"Name_ja", &MLayoutBase::Name_ja},
     {"Name_en", &MLayoutBase::Name_en},
     {"CountMax", &MLayoutBase::CountMax},
     {"SellPrice", &MLayoutBase::SellPrice},
     {"PeriodSellPrice", &MLayoutBase::PeriodSellPrice},
     {"ModelName", &MLayoutBase::ModelName},
     {"Description", &MLayoutBase::Description},
     {"Thumbnail", &MLayoutBase::Thumbnail},
     {"MaxTrainNum", &MLayoutBase::MaxTrainNum}}};

const RowText& MLayoutBase::GetName() const { return ChoiceLanguage(Name_ja, Name_en); }

const Tables::MLayoutBaseTable& MLayoutBase::Table() { return GameTable<MLayoutBase>(); }
const MLayoutBase& MLayoutBase::FromId(std::int32_t id) { return Table().FindByLayoutBaseId(id); }
std::vector<const MLayoutBase*> MLayoutBase::All() { return ListEdition<MLayoutBase>(); }
