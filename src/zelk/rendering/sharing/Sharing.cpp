/*
 * Hands a file with a text to the device, on handhelds only; a picture first becomes a PNG in the
 * temporary folder and then goes the way of a film.
 */
#include "zelk/rendering/sharing/Sharing.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {

bool Sharing::IsEnable() { return Device::Current().IsHandheld(); }

bool Sharing::ShareImage(const Ref<Texture2D>& image, const std::string& text) {
    // Always the same file, since nobody tells when it has been read.
    std::string path = Device::Current().TemporaryFolder() + "/SharedPicture.png";
    bool isShared = false;
    Log::Guard("Sharing a picture", [&] {
        RenderTextureUtil::SavePNG(image, path);
        isShared = ShareVideo(path, text);
    });
    // A file that was taken stays, as it may still be read; the next picture overwrites it.
    if (!isShared) Log::Guard("Tidying up after a picture", [&] { Files::Delete(path); });
    return isShared;
}

bool Sharing::ShareVideo(const std::string& path, const std::string& text) {
    // Elsewhere than on a handheld this is false before ShareFile is asked, so ShareImage deletes
    // its PNG again.
    return IsEnable() && Device::Current().ShareFile(path, text);
}

}  // namespace Zelk
