#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "zelk/save_data/records/FirstPlayingTimeSaveData.h"
#include "zelk/save_data/records/SavedRecord.h"

namespace Zelk {

SavedRecord* SavedRecord::CreatePast(std::string label) const {
    auto* past = static_cast<SavedRecord*>(static_cast<Object*>(GetType().CreateInstance()));
    past->instanceKey = instanceKey;
    past->isPastSaveData = true;
    past->dateTimeLabel = std::move(label);
    return past;
}

Ref<SavedRecord> SavedRecord::CreateZeroInstance() {
    if (zeroInstance) return zeroInstance;
    std::int64_t first = FirstPlayingTimeSaveData::Instance()->value();
    zeroInstance = CreatePast(CalendarTime::FromTicks(first).ToText() + " (Zero)");
    zeroInstance->InitializeData();
    zeroInstance->ValidateData();
    return zeroInstance;
}

Ref<SavedRecord> SavedRecord::CreateHistoryInstance(std::int64_t date) {
    if (auto found = historyMap.find(date); found != historyMap.end()) return found->second;
    SaveDataManager::Key key = GetSaveDataNamespaceAndKey();
    SaveRawData data = SaveDataManager::Instance()->GetPastSaveData(key, date);
    if (data.IsEmpty()) return nullptr;
    Ref<SavedRecord> past = CreatePast(CalendarTime::FromTicks(date).ToText());
    try {
        past->BeforeFromData(data);
    } catch (...) {
        Log::Exception(std::current_exception(),
                       "Loading " + key.key + " as it was at " + past->dateTimeLabel);
        SaveDataManager::Instance()->ErrorData(key);
        past->Dispose();
        return nullptr;
    }
    past->ValidateData();
    return historyMap[date] = past;
}

void SavedRecord::ClearHistoryInstances() {
    for (auto& [date, past] : std::exchange(historyMap, {}))
        if (past) past->Dispose();
}

std::vector<std::int64_t> SavedRecord::GetPastItems() const {
    if (isPastSaveData) return {};
    return SaveDataManager::Instance()->GetPastItems(GetSaveDataNamespaceAndKey());
}

std::optional<SavedRecord::PastState> SavedRecord::FindPastState(std::int64_t date) {
    if (isPastSaveData) return {};
    std::int64_t now = Clock::Current().UtcTicks();
    if (now <= date) return PastState{this, this, 0};

    struct State {
        Ref<SavedRecord> record;
        std::int64_t time;
    };
    auto version = [&](std::int64_t time) { return State{CreateHistoryInstance(time), time}; };
    auto zero = [&] { return State{CreateZeroInstance(), FirstPlayingTimeSaveData::Instance()->value()}; };
    std::vector<std::int64_t> times = GetPastItems();
    auto next = std::ranges::upper_bound(times, date);
    State before = next == times.begin() ? zero() : version(next[-1]);
    if (next != times.begin() && next[-1] == date) {
        if (!before.record) before = zero();
        return PastState{before.record, before.record, 0};
    }
    State after = next == times.end() ? State{this, now} : version(*next);
    if (!before.record || !after.record) return PastState{this, this, 0};
    double length = double(after.time - before.time);
    return PastState{before.record, after.record,
                     length == 0 ? 0 : float(double(date - before.time) / length)};
}

void SavedRecord::ViewHistory() {
    CreateZeroInstance();
    for (std::int64_t date : GetPastItems()) FindPastState(date);
}

}  // namespace Zelk
