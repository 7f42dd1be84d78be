/*
 * Binds the columns of a scene row to its members and answers queries from the game's table.
 * Lookups and lists hand out the table's own rows by reference or pointer, so no caller gets a row
 * that it could change.
 */
#include "game/master_data/MPlamoModeScene.h"

#include "game/master_data/detail/RowAccess.h"

using namespace MasterData;

// Pairs each column name with its member, so code that works through the type sees only what is
// listed here.
const Engine::Type<MPlamoModeScene> MPlamoModeScene::type{
    "MPlamoModeScene",
    {{"PlamoModeSceneId", &MPlamoModeScene::PlamoModeSceneId},
     {"Mini", &MPlamoModeScene::Mini},
     {"Priority", &MPlamoModeScene::Priority},
     {"TrainSeriesId", &MPlamoModeScene::TrainSeriesId},
     {"SceneName_ja", &MPlamoModeScene::SceneName_ja},
     {"SceneName_en", &MPlamoModeScene::SceneName_en},
     {"Thumbnail", &MPlamoModeScene::Thumbnail}}};

const RowText& MPlamoModeScene::GetSceneName() const { return ChoiceLanguage(SceneName_ja, SceneName_en); }

const Tables::MPlamoModeSceneTable& MPlamoModeScene::Table() { return GameTable<MPlamoModeScene>(); }
const MPlamoModeScene& MPlamoModeScene::FromId(std::int32_t id) { return Table().FindByPlamoModeSceneId(id); }
std::vector<const MPlamoModeScene*> MPlamoModeScene::All() { return ListEdition<MPlamoModeScene>(); }
