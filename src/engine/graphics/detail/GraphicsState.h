#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/detail/GlDevice.h"

namespace Engine::Detail {

/// Each has a version of its own.
GlView MakeView(const Matrix4x4& view, const Matrix4x4& projection);

/// What drawing keeps between the calls, with a device or without.
struct GraphicsState {
    static GraphicsState& Get();

    // Lost by Reset.
    PropertyBlock globals;
    PropertyBlock temporaries;  // Textures that command buffers have declared, by name.
    struct FreeTemporary {
        Ref<RenderTexture> texture;
        int idleFrames = 0;
    };
    std::vector<FreeTemporary> freeTemporaries;
    Ref<Texture> plainTextures[2];
    std::unordered_map<std::string, Ref<Shader>> shaders;
    Ref<RenderTexture> activeColor, activeDepth;
    Ref<RenderTexture> cameraColor, cameraDepth;
    Ref<RenderTexture> frame;
    Ref<RenderTexture> turnedFrame;
    GlView view = MakeView({}, {});

    // Kept for the whole run.
    Subject<const CommandBuffer*> executed;
    FrameStatistics figures;
    FrameStatistics lastFigures;

    /// The frame buffer, as large as the device's screen is now. A picture of another size is stretched.
    const Ref<RenderTexture>& Frame();
    /// A copy of it with the top row first.
    const Ref<RenderTexture>& TurnedFrame();
    const Ref<RenderTexture>& ActiveOrFrame();
    /// Leaves out what lies outside; empty when that is all.
    Image ReadActive(int x, int y, int width, int height);
    void EndFrame();
    void Reset();
};

}  // namespace Engine::Detail
