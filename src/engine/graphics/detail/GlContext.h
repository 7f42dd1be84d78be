#pragma once

#include <memory>

#include "engine/graphics/GraphicsDevice.h"

namespace Engine::Detail {

/// Where OpenGL ES comes from: a window, or nothing but the driver.
class GlContext {
public:
    virtual ~GlContext() = default;
    /// Shows what was drawn into the context's own frame buffer.
    virtual void Show() {}
    virtual void SetVerticalSync(int) {}
    virtual void SetFramerate(float) {}
    /// Until the next frame may begin.
    virtual void Wait() {}
    /// Of that frame buffer, in pixels; 0 without a window.
    virtual int Width() const { return 0; }
    virtual int Height() const { return 0; }
};

/// Both make the context current and throw an IoError that says what is missing.
std::unique_ptr<GlContext> OpenOffscreenContext();
std::unique_ptr<GlContext> OpenWindowContext(const DeviceOptions& options);

/// Ask the driver to report mistakes; it costs a little.
#if defined(__has_feature)
#if __has_feature(address_sanitizer)
constexpr bool isChecked = true;
#else
constexpr bool isChecked = false;
#endif
#else
constexpr bool isChecked = false;
#endif

}  // namespace Engine::Detail
