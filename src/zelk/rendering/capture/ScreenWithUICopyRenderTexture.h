#pragma once

#include "engine/base/Task.h"
#include "engine/graphics/Texture2D.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// A picture of the finished frame, UI included and upright, that stays until the next one is captured. The
/// three ways to take it suit different devices. Held by a shared_ptr, since a capture may last longer than
/// its user.
class IScreenWithUICopyRenderTexture : public std::enable_shared_from_this<IScreenWithUICopyRenderTexture> {
public:
    virtual ~IScreenWithUICopyRenderTexture() = default;
    /// Null before the first capture.
    virtual Ref<Texture> GetTexture() const = 0;
    /// Ends when the picture of this frame is there; at once when the frame is over already. `rate` makes it
    /// smaller.
    virtual Task<> CaptureAsync(float rate) = 0;
    virtual void Dispose() = 0;
    /// A capture is waiting for its frame.
    bool IsRendering() const { return isRendering; }

protected:
    /// Until the end of the scope.
    [[nodiscard]] TemporaryChange MarkRendering() {
        isRendering = true;
        return {false, [this](bool value) { isRendering = value; }};
    }

private:
    bool isRendering = false;
};

/// From texture to texture: see GraphicsUtil::IsSupportedDirectCopyFramebuffer.
class ScreenWithUICopyRenderTexture final : public IScreenWithUICopyRenderTexture {
public:
    Ref<Texture> GetTexture() const override { return renderTargetCopy.Raw(); }
    Task<> CaptureAsync(float rate) override;
    void Dispose() override { renderTargetCopy.Dispose(); }

private:
    RenderTarget renderTargetCopy{"ScreenWithUICopyRenderTexture"};
};

/// By way of ordinary memory, and back.
class ScreenWithUIReadRenderTexture final : public IScreenWithUICopyRenderTexture {
public:
    Ref<Texture> GetTexture() const override { return renderTargetCopy.Raw(); }
    Task<> CaptureAsync(float rate) override;
    void Dispose() override { renderTargetCopy.Dispose(); }

private:
    RenderTarget renderTargetCopy{"ScreenWithUIReadRenderTexture"};
};

/// Into ordinary memory, where it stays readable. Always as large as the screen.
class ScreenWithUIDirectReadRenderTexture final : public IScreenWithUICopyRenderTexture {
public:
    Ref<Texture> GetTexture() const override { return renderTargetCopy; }
    Task<> CaptureAsync(float rate) override;
    void Dispose() override { DestroyNow(renderTargetCopy); }

private:
    Ref<Texture2D> renderTargetCopy;
};

}  // namespace Zelk
