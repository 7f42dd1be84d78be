/*
 * Decides after each change of the safe area whether the phone's own bar is shown. The constructor
 * subscribes, and SetVisible passes only real changes on to the device.
 */
#include "zelk/app/display/StatusBarManager.h"

#include "engine/device/Device.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<StatusBarManager> StatusBarManager::type{
    "Zelk::StatusBarManager", Object::type, {}, {.startUp = 0}};

const Ref<StatusBarManager>& StatusBarManager::Instance() {
    return SingletonUtil::Require<StatusBarManager>();
}

StatusBarManager::StatusBarManager() {
    ScreenResolutionManager::Instance()->SafeAreaResolution().Subscribe(this, [this](Size2D area) {
        constexpr float leavesRoom = 0.98f;
        // On an upright screen 2400 high, 100 pixels kept free at the top leave 0.958 and show the
        // bar; 30 leave 0.9875 and do not.
        SetVisible(area.width < area.height &&
                   ScreenResolutionManager::CalcSafeAreaRate().Max().y < leavesRoom);
    });
}

void StatusBarManager::SetVisible(bool isWanted) {
    if (std::exchange(enable, isWanted) != isWanted) Device::Current().SetStatusBarVisible(isWanted);
}

}  // namespace Zelk
