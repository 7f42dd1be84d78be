/*
 * Works out the size of the screen and the part of it that is free for the interface. GetSafeArea
 * is the base of it all: the observable size is set from it at the start, on each resize and
 * whenever the banner space changes, and ApplySafeArea turns it into anchors.
 */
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
    // The constructor comes through here before the manager is complete, so this asks with TryGet
    // and goes without banner space when there is none.
    if (auto manager = SingletonUtil::TryGet<ScreenResolutionManager>()) {
        area.y += manager->adBannerSpace;
        // The origin is at the bottom left, so raising y and shrinking the height equally keeps
        // the top edge in place.
        area.height -= manager->adBannerSpace;
    }
    return area;
}

void ScreenResolutionManager::SetAdBannerSpace(float pixels) {
    adBannerSpace = pixels;
    // Only after the new space is stored, because GetSafeArea reads it.
    safeAreaResolution.Set(Size2D(GetSafeArea().Size()));
}

Rect ScreenResolutionManager::CalcSafeAreaRate() {
    Rect area = GetSafeArea();
    // At most 16:9, centred: 2400 by 1080 becomes 1920 wide and x moves by 240, which makes
    // anchors from 0.1 to 0.9 on a screen of that size. Narrower areas keep their width.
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
