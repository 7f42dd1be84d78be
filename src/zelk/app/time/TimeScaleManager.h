#pragma once

#include "engine/base/Object.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// Decides how fast game time runs; no other code sets the engine's time scale. Without a request it runs as
/// fast as real time.
///
///     TimeScaleManager::Instance()->Register({.timeScale = 0, .priority = 10}, true)->EndWith(this);
class TimeScaleManager final : public Object {
public:
    static const Type<TimeScaleManager> type;
    static const Ref<TimeScaleManager>& Instance();
    TimeScaleManager();

    struct Params {
        /// 0 stops the game.
        float timeScale = 1;
        /// Physics makes smaller steps in slow motion.
        bool changeFixedDeltaTime = false;
        /// The highest wins, and of equal ones the slowest.
        double priority = 0;

        bool operator==(const Params&) const = default;
    };
    std::shared_ptr<ControlToken<Params>> Register(Params params, bool enable = false) {
        return table.Register(params, enable);
    }

    /// Sets the engine's time scale again, in case other code has changed it.
    void ResetTimeScale();

private:
    float defaultFixedDeltaTime;
    ControlTokenTable<Params> table;
};

}  // namespace Zelk
