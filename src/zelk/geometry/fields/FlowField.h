#pragma once

#include "engine/graphics/CommandBuffer.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// A liquid that flows, as a texture of velocities: in texels, to the right and up. Its owner records one
/// step and executes it as often as time passes; the result is always in the same textures.
///
///     FlowField flow(256, 144);
///     flow.AppendCommand(step);     // once
///     Graphics::Execute(step);      // 20 times a second
class FlowField {
public:
    /// At rest.
    FlowField(int width, int height);

    // These count for steps that are recorded afterwards. Null takes them away.

    /// Walls: where it is red.
    void SetBound(const Ref<RenderTexture>& texture) { boundTexture = texture; }
    /// Velocities that each step adds.
    void SetAffectedFlowmap(const Ref<RenderTexture>& texture) { affectedFlowmapTexture = texture; }
    /// Hills, in red, from which it flows down. Only without a flowmap.
    void SetAffectedHeightmap(const Ref<RenderTexture>& texture) { affectedHeightmapTexture = texture; }
    /// What a step leaves of the velocity.
    float Dissipation() const { return dissipation; }
    void SetDissipation(float share) { dissipation = share; }

    /// Records one step.
    void AppendCommand(CommandBuffer& commands);

    const Ref<RenderTexture>& VelocityTexture() const { return velTex.Raw(); }
    /// Where more flows away than arrives, and the pressure.
    const Ref<RenderTexture>& ParamsTexture() const { return paramTex.Raw(); }
    void Dispose();

private:
    /// Draws the next state of one of the two textures.
    void Flip(CommandBuffer& commands, RenderTarget& target, const Ref<Material>& material);

    RenderTarget velTex{"FlowField.vel"};
    RenderTarget paramTex{"FlowField.param"};
    Ref<RenderTexture> boundTexture;
    Ref<RenderTexture> affectedHeightmapTexture;
    Ref<RenderTexture> affectedFlowmapTexture;
    float dissipation = 0.98f;
};

}  // namespace Zelk
