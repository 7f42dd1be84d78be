#include "zelk/rendering/capture/ScreenWithUIReadManager.h"

#include "engine/graphics/Graphics.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<ScreenWithUIReadManager> ScreenWithUIReadManager::type{"Zelk::ScreenWithUIReadManager",
                                                                  Object::type};

const Ref<ScreenWithUIReadManager>& ScreenWithUIReadManager::Instance() {
    return SingletonUtil::Require<ScreenWithUIReadManager>();
}

Ref<Texture> ScreenWithUIReadManager::Take() {
    Read(renderTargetCopy);
    return renderTargetCopy;
}

void ScreenWithUIReadManager::Read(Ref<Texture2D>& texture) {
    Size2D size = TargetSize();
    if (!texture || Size2D(texture->Width(), texture->Height()) != size) {
        DestroyNow(texture);
        texture = New<Texture2D>(size.width, size.height, PixelFormat::Rgb8);
    }
    GraphicsScope restore;
    RenderTexture::SetActive(nullptr);
    texture->ReadPixels({0, 0, float(size.width), float(size.height)});
    texture->Apply();
}

}  // namespace Zelk
