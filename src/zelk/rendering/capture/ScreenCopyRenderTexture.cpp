#include "zelk/rendering/capture/ScreenCopyRenderTexture.h"

#include "engine/graphics/Graphics.h"
#include "engine/rendering/ScreenPicture.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/pools/CommandBufferPool.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"
#include "zelk/rendering/passes/CommandBufferExt.h"

namespace Zelk {

void ScreenCopyRenderTextureBase::Capture(float rate) {
    renderTargetCopy.Create(ScreenCopyManager::TargetSize() / (1 << level) * rate);
    request = ScreenCopyManager::Instance()->RequestRender([this](const ScreenCopy& copy) {
        static CachedMaterial copies[]{CachedMaterial("Zelk/Util/CopyRGBLod"),
                                       CachedMaterial("Zelk/Util/CopyRGBLod"),
                                       CachedMaterial("Zelk/Util/CopyRGBLod")};
        Ref<Material> material = copies[level].Value();
        material->SetFloat("_Lod", float(level));
        copy.commands->Blit(*copy.target, renderTargetCopy, material);
    });
}

void ScreenCopyRenderTextureBase::Dispose() {
    request.End();
    renderTargetCopy.Dispose();
}

void ScreenCopyDepthRenderTexture::Capture(float rate) {
    static CachedMaterial copyDepth{"Zelk/Util/CopyDepthFromCameraDepth"};
    Size2D size = ScreenResolutionManager::RawSize() * rate;
    renderTargetCopy.Create(
        {.width = size.width, .height = size.height, .depthBits = 24, .format = RenderFormat::Depth});
    ScreenPicture::Depth();  // Where the material finds it.
    auto commands = CommandBufferPool::Rent();
    commands->SetRenderTarget({}, renderTargetCopy);
    CommandBufferExt::DrawBlit(*commands, copyDepth.Value());
    Graphics::Execute(*commands);
}

}  // namespace Zelk
