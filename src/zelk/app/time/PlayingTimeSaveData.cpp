#include "zelk/app/time/PlayingTimeSaveData.h"

#include "zelk/app/program/ApplicationUtil.h"

namespace Zelk {
namespace {

constexpr double interval = 1200;
/// A phone may end the program at any moment after it has gone to the background.
constexpr int longestPauseMilliseconds = 2000;

}  // namespace

const Type<PlayingTimeSaveData> PlayingTimeSaveData::type{
    "Zelk::PlayingTimeSaveData",
    SavedRecord::type,
    {{"playingTime", &PlayingTimeSaveData::playingTime},
     {"prevPlayingTime_", &PlayingTimeSaveData::prevPlayingTime_}}};

void PlayingTimeSaveData::StartData() {
    ApplicationUtil::OnEarlyUpdate().Subscribe(this, [this] { Update(); });
    ApplicationUtil::OnApplicationPause().Subscribe(this, [this](bool isPaused) { OnPause(isPaused); });
    RestartData();
}

void PlayingTimeSaveData::RestartData() {
    stopwatch = {};
    stopwatch.Start();
    subjectHour.Set(PlayingTime());
}

SaveRawData PlayingTimeSaveData::ToData() {
    playingTime = PlayingTime();
    return SerializableSingleton::ToData();
}

void PlayingTimeSaveData::Update() {
    double time = PlayingTime();
    if (time <= prevPlayingTime_ + interval) return;
    prevPlayingTime_ = time;
    subjectHour.Set(time);
    SetDirty();
}

void PlayingTimeSaveData::OnPause(bool isPaused) {
    if (!isPaused) return stopwatch.Start();
    stopwatch.Stop();
    SetDirty();
    // The store has asked its records already, before this one had changed.
    Save();
    SaveDataManager::Instance()->Commit(longestPauseMilliseconds);
}

}  // namespace Zelk
