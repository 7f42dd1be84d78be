/*
 * Carries the table's winning request over to the engine's time scale and physics step whenever
 * the table changes. With nothing enabled, a default Params brings back scale 1 and the step read
 * at construction.
 */
#include "zelk/app/time/TimeScaleManager.h"

#include "engine/base/Time.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<TimeScaleManager> TimeScaleManager::type{
    "Zelk::TimeScaleManager", Object::type, {}, {.startUp = 0}};

const Ref<TimeScaleManager>& TimeScaleManager::Instance() {
    return SingletonUtil::Require<TimeScaleManager>();
}

TimeScaleManager::TimeScaleManager()
    : defaultFixedDeltaTime(Time::FixedStep()),
      table([](const Params& params) { return params.priority * 100 - double(params.timeScale); }) {
    table.OnAnyChanged().Subscribe(this, [this] { ResetTimeScale(); });
}

void TimeScaleManager::ResetTimeScale() {
    Params params = table.Enabled() ? table.Params() : Params();
    Time::SetScale(params.timeScale);
    // At scale 0.5 a step of 0.02 becomes 0.01; at 0 it stays whole, since it must not become 0.
    bool isStepScaled = params.changeFixedDeltaTime && params.timeScale > 0;
    Time::SetFixedStep(defaultFixedDeltaTime * (isStepScaled ? params.timeScale : 1));
}

}  // namespace Zelk
