#include "game/common/tutorials/TutorialViewSaveData.h"

using namespace Zelk;

const Type<TutorialViewSaveData> TutorialViewSaveData::type{
    "TutorialViewSaveData", SavedRecord::type, {{"values", &TutorialViewSaveData::values}}};

void TutorialViewSaveData::SetViewed(const std::string& key, bool value) {
    if (IsViewed(key) == value) return;
    values.Add(key, value);
    SetDirty();
}
