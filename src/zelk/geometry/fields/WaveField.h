#pragma once

#include "engine/graphics/CommandBuffer.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// A surface on which waves run, as a texture: how high it is, and how fast it rises. Whoever adds to the
/// height makes waves. Its owner records one step and executes it as often as time passes; the result is
/// always in the same texture.
class WaveField {
public:
    /// Calm. With normals there is a second texture, twice as large each way.
    WaveField(int width, int height, bool enableNormal);

    /// Records one step, with the values below as they are now.
    void AppendCommand(CommandBuffer& commands);

    const Ref<RenderTexture>& HeightTexture() const { return heightTex.Raw(); }
    RenderTarget& HeightTexture0() { return heightTex; }
    /// How much it falls to the right and up. Null without normals.
    const Ref<RenderTexture>& NormalTexture() const { return normalTex.Raw(); }
    void Dispose();

    /// Walls: where it is red. They throw waves back.
    Ref<RenderTexture> boundTexture;
    /// Waves run more slowly.
    float viscosity = 1;
    // What a step leaves of the speed and of the height.
    float dampingVel = 0.99f;
    float dampingPos = 0.95f;

private:
    RenderTarget heightTex{"WaveField.height"};
    RenderTarget normalTex{"WaveField.normal"};
};

}  // namespace Zelk
