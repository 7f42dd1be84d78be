#include "app/display/ScreenResolutionManager.h"

#include "engine/device/Device.h"
#include "engine/rendering/ScreenPicture.h"

namespace Zelk {

Size2D ScreenResolutionManager::RawSize() {
    PixelSize size = Device::Current().ScreenSize();
    return {size.width, size.height};
}

Size2D ScreenResolutionManager::GameSize() { return Size2D(ScreenPicture::Size()); }

Rect ScreenResolutionManager::GetSafeArea() { return Device::Current().SafeArea(); }

}  // namespace Zelk
