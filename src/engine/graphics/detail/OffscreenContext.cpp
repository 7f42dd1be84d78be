#include <epoxy/egl.h>

#include "engine/base/Errors.h"
#include "engine/graphics/detail/GlContext.h"

namespace Engine::Detail {
namespace {

class OffscreenContext final : public GlContext {
public:
    OffscreenContext() {
        // Drivers without this extension have a display by default.
        if (epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_MESA_platform_surfaceless"))
            display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        else
            display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
        Check(display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr), "EGL does not start");
        Check(eglBindAPI(EGL_OPENGL_ES_API), "EGL knows no OpenGL ES");

        const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT,
                                 EGL_NONE};
        EGLConfig config = nullptr;
        EGLint count = 0;
        Check(eglChooseConfig(display, wanted, &config, 1, &count) && count, "no fitting EGL configuration");
        const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION,
                                  3,
                                  EGL_CONTEXT_MINOR_VERSION,
                                  1,
                                  isChecked ? EGL_CONTEXT_OPENGL_DEBUG : EGL_NONE,
                                  EGL_TRUE,
                                  EGL_NONE};
        context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
        Check(context != EGL_NO_CONTEXT, "the driver has no OpenGL ES 3.1");
        // Nothing is ever drawn into the surface, but some drivers want one.
        if (!epoxy_has_egl_extension(display, "EGL_KHR_surfaceless_context")) {
            const EGLint size[] = {EGL_WIDTH, 1, EGL_HEIGHT, 1, EGL_NONE};
            surface = eglCreatePbufferSurface(display, config, size);
        }
        Check(eglMakeCurrent(display, surface, surface, context), "the OpenGL ES context cannot be used");
    }

    ~OffscreenContext() override { Close(); }

private:
    void Check(bool isFine, const char* reason) {
        if (isFine) return;
        Close();
        throw IoError(std::string("No graphics: ") + reason + ".");
    }

    void Close() {
        if (display == EGL_NO_DISPLAY) return;
        eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (surface != EGL_NO_SURFACE) eglDestroySurface(display, surface);
        if (context != EGL_NO_CONTEXT) eglDestroyContext(display, context);
        // Mesa's driver unloads itself here, and the leak checker then takes what its static data held for
        // lost.
        if (!isChecked) eglTerminate(display);
        eglReleaseThread();
        display = EGL_NO_DISPLAY;
    }

    EGLDisplay display = EGL_NO_DISPLAY;
    EGLSurface surface = EGL_NO_SURFACE;
    EGLContext context = EGL_NO_CONTEXT;
};

}  // namespace

std::unique_ptr<GlContext> OpenOffscreenContext() { return std::make_unique<OffscreenContext>(); }

}  // namespace Engine::Detail
