#pragma once

#include "engine/graphics/CommandBuffer.h"
#include "rendering/targets/RenderTarget.h"

namespace Zelk {

/// Ripples on water, worked out by shaders. Record a step once, and execute it as often as it shall go on.
class WaveField {
public:
    /// Still. With normals there is a texture of them, twice as large in each direction.
    WaveField(Size2D size, bool enableNormal);

    void AppendCommand(CommandBuffer& commands);

    /// Height in red, velocity in green. Draw into it to move the water.
    const Ref<RenderTexture>& HeightTexture() const { return heightTex.Raw(); }
    /// Null without normals.
    const Ref<RenderTexture>& NormalTexture() const { return normalTex.Raw(); }

    // What the next recorded step does.

    /// Waves come back from where it is opaque. May be null.
    Ref<RenderTexture> BoundTexture;
    /// How slowly waves spread.
    float Viscosity = 1;
    // How much is left after a step.
    float DampingVel = 0.99f;
    float DampingPos = 0.95f;

private:
    RenderTarget heightTex{"WaveField.height"};
    RenderTarget normalTex{"WaveField.normal"};
    bool enableNormal;
};

}  // namespace Zelk
