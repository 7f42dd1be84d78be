#pragma once

#include "engine/base/Stream.h"
#include "engine/graphics/CommandBuffer.h"
#include "engine/graphics/Image.h"

namespace Engine {

/// Drawing. Without a device (see GraphicsDevice) everything here runs as usual, globals and temporaries
/// included, and only the pictures are missing: tests then look at the commands.
class Graphics {
public:
    /// Runs the commands now. They begin with the active target, its whole area as viewport and the view that
    /// was set here; what they change of these ends with them.
    static void Execute(const CommandBuffer& commands);
    /// Hears each buffer before it runs.
    static Observable<const CommandBuffer*> OnExecute();

    /// One blit, now: see CommandBuffer::Blit.
    static void Blit(const TargetId& source, const TargetId& target, const Ref<Material>& material = nullptr,
                     int pass = 0);
    /// Clears the active target.
    static void Clear(const ClearOptions& options = {});
    /// Gives each of two textures of one size and format the other's picture, at no cost; depths beside them
    /// stay. So whoever draws all of a picture anew reads the old one without a copy.
    static void Exchange(const Ref<RenderTexture>& a, const Ref<RenderTexture>& b);

    /// Values and keywords for all shaders, until they are changed.
    static PropertyBlock& Globals();

    /// Sets the active target, as RenderTexture::SetActive does, with the depth of another texture.
    static void SetRenderTarget(const Ref<RenderTexture>& color, const Ref<RenderTexture>& depth);
    static void SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection);
    /// What TargetId::CameraColor and CameraDepth mean from now on; shaders read the depth as `_CameraDepth`.
    /// Null means the active target.
    static void SetCameraTargets(const Ref<RenderTexture>& color, const Ref<RenderTexture>& depth);

    /// The frame buffer: what the player sees, or would see. As large as Device::ScreenSize.
    static Image ReadFrame();

    /// Lets go of all that is kept for the whole run: globals, built-in textures, found shaders, free
    /// temporaries. For the end of the program and between tests.
    static void Reset();
};

/// Gives back the active target, the view and the camera targets as they were when it was made.
class GraphicsScope {
public:
    GraphicsScope();
    GraphicsScope(const GraphicsScope&) = delete;
    ~GraphicsScope();

private:
    Ref<RenderTexture> activeColor, activeDepth, cameraColor, cameraDepth;
    Matrix4x4 view, projection;
};

}  // namespace Engine
