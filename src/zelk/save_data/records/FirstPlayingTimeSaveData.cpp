/*
 * Sees to it that a time is there: ValidateData takes 0 ticks for a missing one and has Zero set
 * it.
 */
#include "zelk/save_data/records/FirstPlayingTimeSaveData.h"

#include "zelk/app/time/DateTimeUtil.h"

namespace Zelk {

const Type<FirstPlayingTimeSaveData> FirstPlayingTimeSaveData::type{
    "Zelk::FirstPlayingTimeSaveData",
    SingleValueSaveData<SerializableDateTime, FirstPlayingTimeSaveData>::type,
    {},
    {.startUp = 0}};

void FirstPlayingTimeSaveData::ValidateData() {
    if (value().ticksValue == 0) Zero();
}

void FirstPlayingTimeSaveData::Zero() {
    // A past save takes the time of the current instance instead of now.
    SetValue(IsPastSaveData() ? Instance()->value() : SerializableDateTime(DateTimeUtil::UtcNow()));
}

}  // namespace Zelk
