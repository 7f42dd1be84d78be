/*
 * Turns the player's target rate and the registered requests into vertical sync, frame rate and
 * render interval. Update does this in each frame, when the dynamic rate reports a value, and
 * after a marked canvas has asked for 60. InitRefreshRate runs first in the constructor and again
 * on a resize; it leaves at least one rate in the list, which GetRefreshRateAt needs.
 */
#include "zelk/app/time/FramerateManager.h"

#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/FrameLoop.h"
#include "engine/ui/Canvas.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<FramerateManager> FramerateManager::type{
    "Zelk::FramerateManager", Object::type, {}, {.startUp = 0}};

const Ref<FramerateManager>& FramerateManager::Instance() {
    return SingletonUtil::Require<FramerateManager>();
}

FramerateManager::FramerateManager() {
    InitRefreshRate();
    Application::OnResize().Subscribe(this, [this] { InitRefreshRate(); });
    dynamicFramerate.OnValue().Subscribe(this, [this] { Update(); });
    ApplicationUtil::OnUpdate().Subscribe(this, [this] { Update(); });
    // What changes is seen at once, whoever has changed it, and until it stands still.
    ApplicationUtil::OnGUI().Subscribe(this, [this] {
        if (!dynamicFramerate.lowerList.Enabled() || !Canvas::IsAnyMarked()) return;
        OneShotUpper(60);
        Update();
    });
}

void FramerateManager::InitRefreshRate() {
    maxRefreshRate = int(Device::Current().GetDisplayMode().refreshRate);
    // Some displays say 59 for 59.94; others say nothing.
    if (maxRefreshRate == 59 || maxRefreshRate <= 0) maxRefreshRate = 60;
    refreshRateList.clear();
    // Only steps below the display's rate go in, so that its own comes last and once: 60 gives 20,
    // 30, 60.
    for (int step : {20, 30, 60, 90, 120})
        if (step < maxRefreshRate) refreshRateList.push_back(step);
    refreshRateList.push_back(maxRefreshRate);
}

int FramerateManager::GetRefreshRateAt(int index) const {
    return refreshRateList[std::size_t(std::clamp(index, 0, RefreshRateListCount() - 1))];
}

int FramerateManager::CurrentRefreshRateListIndex() const {
    // Walks down to the highest step not above the target: with 20, 30, 60 a target of 45 gives
    // index 1. A target below all steps gives 0.
    int index = RefreshRateListCount() - 1;
    while (index > 0 && float(GetRefreshRateAt(index)) > targetFramerate) index--;
    return index;
}

void FramerateManager::Update() {
    dynamicFramerate.UpdateFramerate(targetFramerate);
    updateFramerate = DynamicFramerate();
    renderInterval = 1;
    float least = lowerLimit.Enabled() ? lowerLimit.Params() : LowerLimitFramerate;
    // Stays 0 unless the rate is the display's divided by 1 to 4: at 60, a rate of 30 gives 2 and
    // 45 gives 0.
    int displayFrames = 0;
    if (updateFramerate < least) {
        // Rounded down: with a least of 20, a wish for 5 runs at 20 and draws every 4th frame, but
        // 15 gives interval 1, so all 20 are drawn.
        renderInterval = int(least / std::max(updateFramerate, 0.01f));
        updateFramerate = least;
    } else {
        // Pictures that wait for the display move more smoothly.
        for (int frames = 1; frames <= 4; frames++)
            if (int(updateFramerate) == maxRefreshRate / frames) displayFrames = frames;
    }
    GraphicsDevice::SetVerticalSync(displayFrames);
    GraphicsDevice::SetFramerate(updateFramerate);
    FrameLoop::SetRenderInterval(renderInterval);
}

}  // namespace Zelk
