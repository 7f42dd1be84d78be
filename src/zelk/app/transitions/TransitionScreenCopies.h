#pragma once

#include "zelk/rendering/capture/ScreenCopyRenderTexture.h"
#include "zelk/rendering/capture/ScreenWithUICopyRenderTexture.h"

namespace Zelk {

/// The picture of the whole screen that transitions begin with.
class TransitionScreenCopyRenderTextureHolder final : public Object {
public:
    static const Type<TransitionScreenCopyRenderTextureHolder> type;
    static const Ref<TransitionScreenCopyRenderTextureHolder>& Instance();
    TransitionScreenCopyRenderTextureHolder();

    /// Done when this frame's picture is there, in that share of its size.
    Task<> CaptureAsync(float scale) { return tex->CaptureAsync(scale); }
    Ref<Texture> Captured() const { return tex->GetTexture(); }
    bool IsRendering() const { return tex->IsRendering(); }

private:
    void OnEnd() override { tex->Dispose(); }
    std::shared_ptr<IScreenWithUICopyRenderTexture> tex;
};

/// The same for how far away everything is, in half the size.
class TransitionScreenCopyDepthRenderTextureHolder final : public Object {
public:
    static const Type<TransitionScreenCopyDepthRenderTextureHolder> type;
    static const Ref<TransitionScreenCopyDepthRenderTextureHolder>& Instance();

    /// At once.
    void Capture() { tex.Capture(0.5f); }
    Ref<Texture> Captured() const { return tex.Texture(); }

private:
    void OnEnd() override { tex.Dispose(); }
    ScreenCopyDepthRenderTexture tex;
};

}  // namespace Zelk
