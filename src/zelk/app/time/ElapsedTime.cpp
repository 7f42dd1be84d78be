#include "zelk/app/time/ElapsedTime.h"

#include "engine/base/Time.h"
#include "zelk/app/time/PlayingTimeSaveData.h"

namespace Zelk {

const Type<ElapsedTime> ElapsedTime::type{
    "Zelk::ElapsedTime",
    {{"startTime", &ElapsedTime::startTime}, {"nowTime", &ElapsedTime::nowTime}},
    {.beforeSave = &ElapsedTime::OnBeforeSave}};
const Type<ElapsedDateTime> ElapsedDateTime::type{"Zelk::ElapsedDateTime", ElapsedTime::type};
const Type<ElapsedPlayingTime> ElapsedPlayingTime::type{"Zelk::ElapsedPlayingTime", ElapsedTime::type};

ElapsedDateTime::ElapsedDateTime() : ElapsedTime([] { return double(Clock::Current().UtcTicks()) / 1e7; }) {}

ElapsedPlayingTime::ElapsedPlayingTime()
    : ElapsedTime([] { return PlayingTimeSaveData::Instance()->PlayingTime(); }) {}

}  // namespace Zelk
