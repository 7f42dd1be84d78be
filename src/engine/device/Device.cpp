/*
 * Hands out the device last put in place, or else the desktop's own, which lives until the end.
 */
#include "engine/device/Device.h"

#include "engine/device/detail/DesktopDevice.h"

namespace Engine {
namespace {

Device* replacement = nullptr;

}  // namespace

Device& Device::Current() {
    static Detail::DesktopDevice desktop;
    return replacement ? *replacement : desktop;
}

void Device::Replace(Device* device) { replacement = device; }

}  // namespace Engine
