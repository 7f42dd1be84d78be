#include "front_end/tutorials/TutorialViewSaveData.h"

#include "master_data/MTutorial.h"

using namespace Zelk;

const Type<TutorialViewSaveData> TutorialViewSaveData::type{
    "TutorialViewSaveData", SavedRecord::type, {{"values", &TutorialViewSaveData::values}}};

void TutorialViewSaveData::SetViewed(const std::string& key, bool value) {
    if (IsViewed(key) == value) return;
    values.Add(key, value);
    SetDirty();
}

void TutorialViewSaveData::SetAllViewed() {
    for (const MTutorial* tutorial : MTutorial::All()) SetViewed(std::string(tutorial->Key), true);
}
