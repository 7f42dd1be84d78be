/*
 * Keeps values that did not arrive in a saved dictionary, and hands them to SetStats again in
 * StartData.
 */
#include "zelk/app/program/AchievementsManager.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace Zelk {

const Type<AchievementsManager> AchievementsManager::type{
    "Zelk::AchievementsManager",
    SavedRecord::type,
    {{"failedIntValues", &AchievementsManager::failedIntValues}}};

void AchievementsManager::FailedSetStats(const std::string& name, int value) {
    Log::Error(Format("Achievement {0} {1}", name, value));
    failedIntValues.Add(name, value);
    SetDirty();
}

void AchievementsManager::StartData() {
    // The dictionary is emptied before the loop, so a FailedSetStats during it would not change
    // what is being walked.
    for (const auto& [name, value] : std::exchange(failedIntValues, {})) SetStats(name, value);
}

}  // namespace Zelk
