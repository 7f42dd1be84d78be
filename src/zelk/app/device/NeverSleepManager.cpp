/*
 * Passes the state of the token table on to the device, turned round: enabled means that it may
 * not sleep.
 */
#include "zelk/app/device/NeverSleepManager.h"

#include "engine/device/Device.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<NeverSleepManager> NeverSleepManager::type{"Zelk::NeverSleepManager", Object::type};

const Ref<NeverSleepManager>& NeverSleepManager::Instance() {
    return SingletonUtil::Require<NeverSleepManager>();
}

NeverSleepManager::NeverSleepManager() {
    // Subscribed here, before anybody can register a token.
    table.OnEnabled().Subscribe(this, [](bool isAwake) { Device::Current().SetMaySleep(!isAwake); });
}

}  // namespace Zelk
