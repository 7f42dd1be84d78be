#include "rendering/Gallary.h"

#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "rendering/RenderTextureUtil.h"

namespace Zelk {

bool Gallary::SaveToCameraRoll(const Ref<Texture2D>& image) {
    std::string path = Device::Current().TemporaryFolder() + "/" + RenderTextureUtil::ScreenShotName();
    try {
        RenderTextureUtil::SavePNG(image, path);
        bool isSaved = SaveToCameraRoll(path);
        Files::Delete(path);
        return isSaved;
    } catch (const IoError& error) {
        Log::Error(error.what());
        return false;
    }
}

bool Gallary::SaveToCameraRoll(const std::string& path) { return Device::Current().ShareFile(path, {}); }

}  // namespace Zelk
