#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"
#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk {

/// Where the game tells how much the player has done, for the statistics and achievements of a shop's
/// service. There is no such service on this system, so nothing comes of it; one would be called here.
class AchievementsManager final : public SerializableSingleton<AchievementsManager> {
public:
    static const Type<AchievementsManager> type;

    void SetStats(std::string_view /*name*/, int /*value*/) {}
    void IncStats(std::string_view /*name*/) {}
    void SetAchievement(std::string_view /*name*/) {}
    /// For the service: the value did not arrive, and is to be told again in the next run.
    void FailedSetStats(const std::string& name, int value);

private:
    void StartData() override;

    SerializableDictionary<std::string, std::int32_t> failedIntValues;
};

}  // namespace Zelk
