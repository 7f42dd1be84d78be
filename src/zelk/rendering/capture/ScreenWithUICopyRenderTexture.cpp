#include "zelk/rendering/capture/ScreenWithUICopyRenderTexture.h"

#include "engine/graphics/Graphics.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"
#include "zelk/rendering/capture/ScreenWithUICopyManager.h"
#include "zelk/rendering/capture/ScreenWithUIReadManager.h"

namespace Zelk {

Task<> ScreenWithUICopyRenderTexture::CaptureAsync(float rate) {
    TemporaryChange rendering = MarkRendering();
    Ref<Texture> frame = co_await ScreenWithUICopyManager::Instance()->WaitRenderAsync();
    renderTargetCopy.Create(ScreenWithUICopyManager::TargetSize() * rate);
    Graphics::Blit(frame, renderTargetCopy, ScreenCopyManager::CopyRGBFlipV());
}

Task<> ScreenWithUIReadRenderTexture::CaptureAsync(float rate) {
    TemporaryChange rendering = MarkRendering();
    Ref<Texture> frame = co_await ScreenWithUIReadManager::Instance()->WaitRenderAsync();
    renderTargetCopy.Create(ScreenWithUIReadManager::TargetSize() * rate);
    Graphics::Blit(frame, renderTargetCopy);
}

Task<> ScreenWithUIDirectReadRenderTexture::CaptureAsync(float) {
    TemporaryChange rendering = MarkRendering();
    co_await WaitEndOfFrame();
    ScreenWithUIReadManager::Read(renderTargetCopy);
}

}  // namespace Zelk
