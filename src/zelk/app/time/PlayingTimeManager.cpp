/*
 * Keeps running totals of played time and frames as observable values, and copies them from and to
 * the saved fields. ValidateData fills the totals, StartData starts the stopwatch and hands this
 * record to the executor component, and from then on the executor's updates add to them. ToData
 * writes them back before the base class makes the saved data.
 */
#include "zelk/app/time/PlayingTimeManager.h"

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "zelk/app/program/ApplicationUtil.h"

namespace Zelk {
namespace {

// T comes from the total alone, so that a plain int such as 1 can be added to a 64-bit count.
template <class T>
void Add(const ObservableValue<T>& total, std::type_identity_t<T> more) {
    total.Set(total.Get() + more);
}

}  // namespace

/// Has frames and physics steps counted.
class PlayingTimeManager::PlayingTimeManagerExecutor final : public Component {
public:
    static const Type<PlayingTimeManagerExecutor> type;
    Ref<PlayingTimeManager> parent;

private:
    void OnUpdate() override {
        // The parent is empty until StartData sets it; updates before that count nothing.
        if (parent) parent->Update();
    }
    void OnFixedUpdate() override {
        if (parent) Add(parent->fixedSeconds, double(Time::FixedStep()));
    }
};
const Type<PlayingTimeManager::PlayingTimeManagerExecutor>
    PlayingTimeManager::PlayingTimeManagerExecutor::type{"Zelk::PlayingTimeManagerExecutor", Component::type};

const Type<PlayingTimeManager> PlayingTimeManager::type{
    "Zelk::PlayingTimeManager",
    SavedRecord::type,
    {{"playingTime", &PlayingTimeManager::playingTime},
     {"playingScaledTime", &PlayingTimeManager::playingScaledTime},
     {"playingUnscaledTime", &PlayingTimeManager::playingUnscaledTime},
     {"playingFixedTime", &PlayingTimeManager::playingFixedTime},
     {"playingFrameCount", &PlayingTimeManager::playingFrameCount},
     {"freezeCount", &PlayingTimeManager::freezeCount}}};

void PlayingTimeManager::ValidateData() {
    seconds.Set(playingTime);
    scaledSeconds.Set(playingScaledTime);
    unscaledSeconds.Set(playingUnscaledTime);
    fixedSeconds.Set(playingFixedTime);
    frames.Set(playingFrameCount);
}

// The freeze count is missing here because Update raises the saved field directly.
SaveRawData PlayingTimeManager::ToData() {
    playingTime = seconds.Get();
    playingScaledTime = scaledSeconds.Get();
    playingUnscaledTime = unscaledSeconds.Get();
    playingFixedTime = fixedSeconds.Get();
    playingFrameCount = frames.Get();
    return SerializableSingleton::ToData();
}

void PlayingTimeManager::StartData() {
    sinceLastFrame.Start();
    // The time in the background is neither played nor frozen.
    ApplicationUtil::OnApplicationPause().Subscribe(this, [this](bool isPaused) {
        // Clears what had run up before the pause as well; it starts again from zero on return.
        sinceLastFrame = {};
        if (!isPaused) sinceLastFrame.Start();
    });
    SingletonUtil::Require<PlayingTimeManagerExecutor>()->parent = this;
}

void PlayingTimeManager::Update() {
    // Read before the stopwatch is reset, since the freeze check below needs the same value: a gap
    // of 3.5 seconds counts as a freeze, one of exactly 3 does not.
    double passed = sinceLastFrame.Elapsed();
    // During a pause the real and unscaled totals stand still, while scaled time and frames are
    // still added.
    if (!Application::IsPaused()) {
        sinceLastFrame = {};
        sinceLastFrame.Start();
        Add(seconds, passed);
        Add(unscaledSeconds, double(Time::UnscaledDelta()));
    }
    Add(scaledSeconds, double(Time::Delta()));
    Add(frames, 1);
    if (passed > 3) Log::Information("Inc FreezeCount " + std::to_string(++freezeCount));
    SetDirty();
}

}  // namespace Zelk
