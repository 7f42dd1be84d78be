#pragma once

#include "engine/base/Subscription.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// A picture of the scene without the UI that stays until the next Capture: what a transition or a dialog
/// shows as its background. Each user has one of its own.
class ScreenCopyRenderTextureBase {
public:
    /// Takes the next copy of the scene, see ScreenCopyManager. `rate` makes the picture smaller.
    void Capture(float rate);
    const Ref<RenderTexture>& Texture() const { return renderTargetCopy.Raw(); }
    void Dispose();
    void DestroyTex() { Dispose(); }

protected:
    ScreenCopyRenderTextureBase(std::string_view name, int level) : level(level), renderTargetCopy(name) {}
    ~ScreenCopyRenderTextureBase() = default;

private:
    int level;
    RenderTarget renderTargetCopy;
    Subscription request;
};

/// Sharp.
class ScreenCopyRenderTexture final : public ScreenCopyRenderTextureBase {
public:
    ScreenCopyRenderTexture() : ScreenCopyRenderTextureBase("ScreenCopyRenderTexture", 0) {}
};

/// Softly blurred, half as large.
class ScreenBluredCopyRenderTexture final : public ScreenCopyRenderTextureBase {
public:
    ScreenBluredCopyRenderTexture() : ScreenCopyRenderTextureBase("ScreenCopyRenderTexture", 1) {}
};

/// Strongly blurred, a quarter as large.
class ScreenStrongBluredCopyRenderTexture final : public ScreenCopyRenderTextureBase {
public:
    ScreenStrongBluredCopyRenderTexture() : ScreenCopyRenderTextureBase("StrongScreenCopyRenderTexture", 2) {}
};

/// How far away everything was in the picture that was drawn last.
class ScreenCopyDepthRenderTexture final {
public:
    /// Takes it inside the call.
    void Capture(float rate);
    /// Of the depth format.
    const Ref<RenderTexture>& Texture() const { return renderTargetCopy.Raw(); }
    void Dispose() { renderTargetCopy.Dispose(); }
    void DestroyTex() { Dispose(); }

private:
    RenderTarget renderTargetCopy{"ScreenCopDepthyRenderTexture"};
};

}  // namespace Zelk
