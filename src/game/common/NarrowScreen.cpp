#include "game/common/NarrowScreen.h"

#include "engine/cameras/VirtualCamera.h"
#include "zelk/app/display/ScreenResolutionManager.h"

using namespace Engine;

void FitToNarrowScreen(const Ref<VirtualCamera>& view) {
    auto fit = [view, usual = std::tan(Radians(view->lens.fieldOfView / 2))](Zelk::Size2D size) {
        constexpr float narrow = 4 / 3.f;
        view->lens.fieldOfView = 2 * Degrees(std::atan(usual * std::max(narrow / size.AspectWH(), 1.f)));
    };
    Zelk::ScreenResolutionManager::Instance()->GameResolution().Subscribe(view, fit);
}
