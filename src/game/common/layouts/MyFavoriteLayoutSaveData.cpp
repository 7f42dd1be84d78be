#include "game/common/layouts/MyFavoriteLayoutSaveData.h"

#include "game/master_data/MLayoutBase.h"

using namespace Zelk;

const Type<MyFavoriteLayoutSaveData> MyFavoriteLayoutSaveData::type{
    "MyFavoriteLayoutSaveData", SavedRecord::type, {{"id", &MyFavoriteLayoutSaveData::id}}};

std::int32_t MyFavoriteLayoutSaveData::Id() {
    std::vector<const MLayoutBase*> offered = MLayoutBase::All();
    bool isOffered =
        std::ranges::any_of(offered, [this](const MLayoutBase* base) { return base->LayoutBaseId == id; });
    // Not a choice of the player's, so it is not to be saved.
    if (!isOffered) id = offered.empty() ? 0 : offered.front()->LayoutBaseId;
    return id;
}
