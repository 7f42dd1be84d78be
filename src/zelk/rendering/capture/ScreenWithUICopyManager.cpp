#include "zelk/rendering/capture/ScreenWithUICopyManager.h"

#include "engine/graphics/Graphics.h"
#include "zelk/core/lookups/CachedShaderKeyword.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<ScreenWithUICopyManager> ScreenWithUICopyManager::type{"Zelk::ScreenWithUICopyManager",
                                                                  Object::type};

const Ref<ScreenWithUICopyManager>& ScreenWithUICopyManager::Instance() {
    return SingletonUtil::Require<ScreenWithUICopyManager>();
}

ScreenWithUICopyManager::ScreenWithUICopyManager() {
    enableRecordingCopy.OnAnyChanged().Subscribe(this, [this] { renderedChanged = StructChangeCounter(); });
    SetRendered(false);
}

std::shared_ptr<ControlToken<int>> ScreenWithUICopyManager::Register(int fps, bool enable) {
    return enableRecordingCopy.Register(fps, enable);
}

bool ScreenWithUICopyManager::IsTiming() {
    if (!enableRecordingCopy.Enabled()) return false;
    int fps = enableRecordingCopy.Params();
    if (fps < 0) return true;
    recordingCopyTiming.SetFPS(float(fps));
    return recordingCopyTiming.IsTimingAndNext(false);
}

Ref<Texture> ScreenWithUICopyManager::Take() {
    Size2D size = TargetSize();
    renderTargetCopy.Create({.width = size.width, .height = size.height, .colorSpace = ColorSpace::Srgb});
    renderTargetCopy.DiscardContents();
    Graphics::Blit(TargetId::FrameBuffer(), renderTargetCopy);
    SetRendered(true);
    return renderTargetCopy.Raw();
}

void ScreenWithUICopyManager::OnEnd() {
    SetRendered(false);
    ScreenWithUIRequests::OnEnd();
}

void ScreenWithUICopyManager::SetRendered(bool value) {
    static const CachedShaderKeyword screenTextureWithUI{"ZELK_SCREEN_TEXTURE_WITH_UI"};
    static const PropertyId textureId("_Zelk_ScreenTexWithUI");
    rendered = value;
    screenTextureWithUI.Set(value);
    Graphics::Globals().SetTexture(textureId,
                                   value ? Ref<Texture>(renderTargetCopy.Raw()) : Texture::White());
}

}  // namespace Zelk
