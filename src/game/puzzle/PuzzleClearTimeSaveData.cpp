#include "game/puzzle/PuzzleClearTimeSaveData.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "game/master_data/MPlamoMode.h"
#include "game/master_data/Tables.h"
#include "zelk/app/program/AchievementsManager.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

const Type<PuzzleClearTimeSaveData> PuzzleClearTimeSaveData::type{
    "PuzzleClearTimeSaveData", SavedRecord::type, {{"dict", &PuzzleClearTimeSaveData::dict}}};

namespace {

constexpr std::int64_t second = 10'000'000, minute = 60 * second, hour = 60 * minute;

}  // namespace

std::int64_t PuzzleClearTimeSaveData::FromSeconds(double seconds) {
    constexpr std::int64_t longest = 100 * hour - second;
    return std::min(std::int64_t(std::min(seconds, 1e9)) * second, longest);
}

std::string PuzzleClearTimeSaveData::ToText(std::int64_t time) {
    if (time == 0) return "--:--:--";
    return TextUtil::Format("{0:D2}:{1:D2}:{2:D2}", time / hour, time / minute % 60, time / second % 60);
}

void PuzzleClearTimeSaveData::SetTime(int id, std::int64_t time) {
    dict.Add(id, time);
    SetDirty();
}

void PuzzleClearTimeSaveData::UpdateTime(int id, std::int64_t time) {
    const std::int64_t* best = dict.TryFind(id);
    if (!best || time < *best) SetTime(id, time);
    TellStatistics(id, time);
}

void PuzzleClearTimeSaveData::TellStatistics(int id, std::int64_t time) const {
    AchievementsManager& achievements = *AchievementsManager::Instance();
    auto count = [this](auto counts) {
        int number = 0;
        for (const auto& pair : dict) number += counts(pair);
        return number;
    };
    auto isQuick = [](std::int64_t any) { return any / second % 60 <= 20; };
    if (isQuick(time))
        achievements.SetStats("SpeedModlerCount",
                              count([&](const auto& pair) { return isQuick(pair.value); }));
    const MPlamoMode* puzzle = MPlamoMode::Table().TryFindByPlamoModeId(id);
    if (!puzzle) return Log::Error(Format("There is no puzzle {0}, but it was finished.", id));
    int alike = count([&](const auto& pair) {
        const MPlamoMode* other = MPlamoMode::Table().TryFindByPlamoModeId(pair.key);
        return other && other->PlamoModeSceneId == puzzle->PlamoModeSceneId &&
               other->Difficulty == puzzle->Difficulty;
    });
    achievements.SetStats(Format("PMS{0}_D{1}_ClearedCount", puzzle->PlamoModeSceneId, puzzle->Difficulty),
                          alike);
    achievements.SetStats("ClearedCount", dict.Count());
}
