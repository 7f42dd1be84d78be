/*
 * Hands a picture to the device as a PNG: it is written into the temporary folder, passed on by
 * its path and deleted afterwards, whether or not the device took it.
 */
#include "zelk/rendering/sharing/Gallary.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {

bool Gallary::SaveToCameraRoll(const Ref<Texture2D>& image) {
    std::string path = Device::Current().TemporaryFolder() + "/" + RenderTextureUtil::ScreenShotName();
    bool isSaved = false;
    // isSaved is set by the last step alone, so it stays false when writing the PNG is cut short.
    Log::Guard("Saving a picture", [&] {
        RenderTextureUtil::SavePNG(image, path);
        isSaved = SaveToCameraRoll(path);
    });
    // Also the part for which a full disk had room.
    Log::Guard("Tidying up after a picture", [&] { Files::Delete(path); });
    return isSaved;
}

bool Gallary::SaveToCameraRoll(const std::string& path) { return Device::Current().ShareFile(path, {}); }

}  // namespace Zelk
