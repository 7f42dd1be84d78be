#include "app/display/ScreenResolutionManager.h"

#include "engine/device/Device.h"
#include "engine/rendering/ScreenPicture.h"
#include "engine/scene/RectTransform.h"
#include "scene_objects/TransformExt.h"

namespace Zelk {

Size2D ScreenResolutionManager::RawSize() {
    PixelSize size = Device::Current().ScreenSize();
    return {size.width, size.height};
}

Size2D ScreenResolutionManager::GameSize() { return Size2D(ScreenPicture::Size()); }

Rect ScreenResolutionManager::GetSafeArea() { return Device::Current().SafeArea(); }

Rect ScreenResolutionManager::CalcSafeAreaRate() {
    Rect area = GetSafeArea();
    float width = std::min(area.width, area.height * 16 / 9);
    area.x += (area.width - width) / 2;
    area.width = width;
    Size2D size = RawSize();
    Vector2 screen{float(size.width), float(size.height)};
    return Rect::FromCorners(area.Min() / screen, area.Max() / screen);
}

void ScreenResolutionManager::ApplySafeArea(const Ref<RectTransform>& rect) {
    MatchParent(rect);
    Rect area = CalcSafeAreaRate();
    rect->SetAnchorMin(area.Min());
    rect->SetAnchorMax(area.Max());
}

float ScreenResolutionManager::Dpi() {
    float dpi = Device::Current().Dpi();
    return dpi > 1 ? dpi : 320;
}

}  // namespace Zelk
