#include "game/master_data/MPlamoMode.h"

#include "game/master_data/detail/RowAccess.h"

using namespace MasterData;

const Engine::Type<MPlamoMode> MPlamoMode::type{"MPlamoMode",
                                                {{"PlamoModeId", &MPlamoMode::PlamoModeId},
                                                 {"PlamoModeSceneId", &MPlamoMode::PlamoModeSceneId},
                                                 {"Priority", &MPlamoMode::Priority},
                                                 {"Name_ja", &MPlamoMode::Name_ja},
                                                 {"Name_en", &MPlamoMode::Name_en},
                                                 {"SceneName", &MPlamoMode::SceneName},
                                                 {"Thumbnail", &MPlamoMode::Thumbnail},
                                                 {"NextPlamoModeId", &MPlamoMode::NextPlamoModeId},
                                                 {"Difficulty", &MPlamoMode::Difficulty}}};

const RowText& MPlamoMode::GetName() const { return ChoiceLanguage(Name_ja, Name_en); }

const Tables::MPlamoModeTable& MPlamoMode::Table() { return GameTable<MPlamoMode>(); }
const MPlamoMode& MPlamoMode::FromId(std::int32_t id) { return Table().FindByPlamoModeId(id); }
std::vector<const MPlamoMode*> MPlamoMode::All() { return SortByPriority(ListRows<MPlamoMode>()); }
