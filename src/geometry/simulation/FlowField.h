#pragma once

#include "engine/graphics/CommandBuffer.h"
#include "rendering/targets/RenderTarget.h"

namespace Zelk {

/// A liquid that flows in the plane, worked out by shaders. Record a step once, and execute it as often as it
/// shall go on: each begins and ends with the same textures.
///
///     FlowField flow({256, 144});
///     flow.SetAffectedFlowmap(pushes);
///     flow.AppendCommand(step);
class FlowField {
public:
    /// At rest.
    explicit FlowField(Size2D size);

    // What the next recorded step reads. Each may be null; of the last two, the flowmap counts.

    /// Where it is opaque nothing flows.
    void SetBound(const Ref<RenderTexture>& texture) { boundTexture = texture; }
    /// What is added to the velocity in each step, in red and green.
    void SetAffectedFlowmap(const Ref<RenderTexture>& texture) { affectedFlowmapTexture = texture; }
    /// The liquid runs down its slopes.
    void SetAffectedHeightmap(const Ref<RenderTexture>& texture) { affectedHeightmapTexture = texture; }

    void AppendCommand(CommandBuffer& commands);

    const Ref<RenderTexture>& VelocityTexture() const { return velTex.Raw(); }
    /// Divergence and pressure.
    const Ref<RenderTexture>& ParamsTexture() const { return paramTex.Raw(); }

    /// How much of the velocity is left after a step.
    float Dissipation = 0.98f;

private:
    void Flip(CommandBuffer& commands, RenderTarget& target, const Ref<Material>& material);

    RenderTarget velTex{"FlowField.vel"};
    RenderTarget paramTex{"FlowField.param"};
    Ref<RenderTexture> boundTexture;
    Ref<RenderTexture> affectedHeightmapTexture;
    Ref<RenderTexture> affectedFlowmapTexture;
};

/// A picture that a flow carries along.
class InkField {
public:
    /// Empty.
    InkField(Size2D size, RenderFormat format);

    /// `factor` is how far it goes at a velocity of 1, in pixels, and `vanish` how much of it fades. Twice in
    /// each step.
    void AppendCommand(CommandBuffer& commands, const Ref<RenderTexture>& flow, float factor, float vanish);
    const Ref<RenderTexture>& InkTexture() const { return ink.Raw(); }

private:
    RenderTarget ink{"InkField"};
};

}  // namespace Zelk
