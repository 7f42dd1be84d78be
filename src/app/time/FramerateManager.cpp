/*
 * Serves the shared manager of framerate requests and reads the display's rate as a whole number.
 */
#include "app/time/FramerateManager.h"

#include "core/objects/SingletonUtil.h"
#include "engine/device/Device.h"

namespace Zelk {

const Type<FramerateManager> FramerateManager::type{
    "Zelk::FramerateManager", Object::type, {}, {.startUp = 0}};

const Ref<FramerateManager>& FramerateManager::Instance() {
    return SingletonUtil::Require<FramerateManager>();
}

int FramerateManager::MaxRefreshRate() {
    // The cast cuts off the fraction, so 59.94 arrives as 59 and becomes 60; 144 stays.
    int rate = int(Device::Current().GetDisplayMode().refreshRate);
    // Some displays say 59 for 59.94; others say nothing.
    return rate == 59 || rate <= 0 ? 60 : rate;
}

}  // namespace Zelk
