#include "app/display/ScreenResolutionManager.h"

#include "core/objects/SingletonUtil.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/rendering/ScreenPicture.h"
#include "engine/scene/RectTransform.h"
#include "scene_objects/TransformExt.h"

namespace Zelk {

const Type<ScreenResolutionManager> ScreenResolutionManager::type{
    "Zelk::ScreenResolutionManager", Object::type, {}, {.startUp = 0}};

const Ref<ScreenResolutionManager>& ScreenResolutionManager::Instance() {
    return SingletonUtil::Require<ScreenResolutionManager>();
}

ScreenResolutionManager::ScreenResolutionManager() : safeAreaResolution(Size2D(GetSafeArea().Size())) {
    Application::OnResize().Subscribe(this, [this] { safeAreaResolution.Set(Size2D(GetSafeArea().Size())); });
}

Size2D ScreenResolutionManager::RawSize() {
    PixelSize size = Device::Current().ScreenSize();
    return {size.width, size.height};
}

Size2D ScreenResolutionManager::GameSize() { return Size2D(ScreenPicture::Size()); }

Rect ScreenResolutionManager::GetSafeArea() {
    Rect area = Device::Current().SafeArea();
    // Some devices do not know theirs.
    if (area.width <= 100 || area.height <= 100)
        area = {0, 0, float(RawSize().width), float(RawSize().height)};
    if (auto manager = SingletonUtil::TryGet<ScreenResolutionManager>()) {
        area.y += manager->adBannerSpace;
        area.height -= manager->adBannerSpace;
    }
    return area;
}

MinMax ScreenResolutionManager::CalcSafeAreaRate() {
    Rect area = GetSafeArea();
    float width = std::min(area.width, area.height * 16 / 9);
    area.x += (area.width - width) / 2;
    Vector2 screen{float(RawSize().width), float(RawSize().height)};
    return {Vector2{area.x, area.y} / screen, Vector2{area.x + width, area.y + area.height} / screen};
}

void ScreenResolutionManager::ApplySafeArea(const Ref<RectTransform>& rect) {
    MatchParent(rect);
    MinMax rate = CalcSafeAreaRate();
    rect->SetAnchorMin(rate.min);
    rect->SetAnchorMax(rate.max);
}

void ScreenResolutionManager::SetAdBannerSpace(float pixels) {
    adBannerSpace = pixels;
    safeAreaResolution.Set(Size2D(GetSafeArea().Size()));
}

}  // namespace Zelk
