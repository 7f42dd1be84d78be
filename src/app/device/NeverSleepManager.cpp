/*
 * Passes the state of its token table on to the device, inverted: while the table is enabled, the
 * device may not sleep.
 */
#include "app/device/NeverSleepManager.h"

#include "core/objects/SingletonUtil.h"
#include "engine/device/Device.h"

namespace Zelk {

const Type<NeverSleepManager> NeverSleepManager::type{"Zelk::NeverSleepManager", Object::type};

const Ref<NeverSleepManager>& NeverSleepManager::Instance() {
    return SingletonUtil::Require<NeverSleepManager>();
}

NeverSleepManager::NeverSleepManager() {
    table.OnEnabled().Subscribe(this, [](bool isAwake) { Device::Current().SetMaySleep(!isAwake); });
}

}  // namespace Zelk
