#include "zelk/rendering/capture/ScreenCopyManager.h"

#include "engine/graphics/Graphics.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/lookups/CachedShaderKeyword.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/rendering/capture/detail/SubscribeOnce.h"
#include "zelk/rendering/passes/BluredMipsGenerator.h"
#include "zelk/rendering/passes/MainCameraPlayingOnlyRenderPassManager.h"

namespace Zelk {

const Type<ScreenCopyManager> ScreenCopyManager::type{"Zelk::ScreenCopyManager", Component::type};

const Ref<ScreenCopyManager>& ScreenCopyManager::Instance() {
    return SingletonUtil::Require<ScreenCopyManager>();
}

void ScreenCopyManager::OnCreate() {
    MainCameraPlayingOnlyRenderPassManager::Instance()->Register(this, true)->BindTo(this);
}

std::shared_ptr<ControlToken<float>> ScreenCopyManager::Register(int fps, bool enable) {
    constexpr float everyFrame = 1000;
    return enableRecordingCopy.Register(fps < 0 ? everyFrame : float(fps), enable);
}

Subscription ScreenCopyManager::RequestRender(Function<void(const ScreenCopy&)> callback) {
    return Detail::SubscribeOnce(requests.Stream(), std::move(callback));
}

Task<ScreenCopy> ScreenCopyManager::WaitRenderAsync() {
    ScreenCopy copy = co_await First(requests.Stream());
    if (!copy.target) throw OperationCancelled();  // The manager is gone.
    co_return copy;
}

Size2D ScreenCopyManager::TargetSize() { return ScreenResolutionManager::GameSize().Aligned(4, 4); }

void ScreenCopyManager::GetPasses(std::vector<RenderPassBase*>& passes) {
    if (enableRecordingCopy.Enabled() && IsTiming()) passes.push_back(&copyScreenPass);
}

bool ScreenCopyManager::IsTiming() {
    float fps = enableRecordingCopy.Params();
    recordingCopyTiming.SetFPS(fps);
    if (fps >= 1000 || recordingCopyTiming.IsTimingAndNext(false)) {
        renderedChanged.Inc();
        return true;
    }
    return requests.HasSubscribers();
}

void ScreenCopyManager::CopyScreenPass::Execute(PassContext& context) {
    static CachedMaterial copyRGB{"Zelk/Util/CopyRGB"};
    RenderTarget& copy = parent.renderTargetCopy;
    Size2D size = TargetSize();
    copy.Create({.width = size.width, .height = size.height, .mipCount = 3});
    copy.Raw()->SetFilter(parent.enableTrilinerCopy.Enabled() ? FilterMode::Trilinear : FilterMode::Bilinear);

    context.commands.Blit(context.color, copy, copyRGB.Value());
    BluredMipsGenerator::Instance()->Generate(copy, size, copy.Description().format, context.commands);
    parent.requests.Push({&copy, &context.commands});
    parent.SetRendered(true);
}

void ScreenCopyManager::OnUpdate() {
    if (rendered && !enableRecordingCopy.Enabled()) SetRendered(false);
}

void ScreenCopyManager::OnDestroy() {
    SetRendered(false);
    requests.Complete();  // Tasks that wait here keep this object's memory.
}

void ScreenCopyManager::DestroyTex() {
    SetRendered(false);
    renderTargetCopy.Release();
}

void ScreenCopyManager::SetRendered(bool value) {
    static const CachedShaderKeyword screenTexture{"ZELK_SCREEN_TEXTURE"};
    static const CachedShaderKeyword screenBluredTexture{"ZELK_SCREEN_BLURED_TEXTURE"};
    static const PropertyId textureId("_Zelk_ScreenTex");
    rendered = value;
    screenTexture.Set(value);
    screenBluredTexture.Set(value);
    Graphics::Globals().SetTexture(textureId,
                                   value ? Ref<Texture>(renderTargetCopy.Raw()) : Texture::White());
}

Ref<Material> ScreenCopyManager::CopyRGBFlipV() {
    static CachedMaterial material{"Zelk/Util/CopyRGBUVStartsAtTop"};
    return material.Value();
}

Ref<Material> ScreenCopyManager::CopyRGBFlipVRect() {
    static CachedMaterial material{"Zelk/Util/CopyRGBUVStartsAtTopRect"};
    return material.Value();
}

}  // namespace Zelk
