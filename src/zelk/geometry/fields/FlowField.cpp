/*
 * Records one step of a liquid as a chain of draws, each of which replaces the state of either the
 * velocity or the parameter texture. The velocity is first carried along, with a flowmap or
 * heightmap if there is one. From it comes the divergence, from that in three rounds the pressure,
 * and the gradient pass then corrects the velocity. Walls, if set, are applied before the first
 * and the last of these.
 */
#include "zelk/geometry/fields/FlowField.h"

#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/geometry/fields/Brush.h"
#include "zelk/rendering/passes/CommandBufferExt.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {

FlowField::FlowField(int width, int height) {
    for (RenderTarget* target : {&velTex, &paramTex}) {
        target->Create({.width = width, .height = height, .format = RenderTextureUtil::RTF_RGHalf()}, true);
        Brush::PaintAll(target->Raw(), Brush::Mode::OverwriteFloat2, {});
    }
}

// Releases the field's own two targets; textures that were set from outside are left alone.
void FlowField::Dispose() {
    velTex.Dispose();
    paramTex.Dispose();
}

void FlowField::Flip(CommandBuffer& commands, RenderTarget& target, const Ref<Material>& material) {
    static const PropertyId flowTex("_FlowTex"), subTex("_SubTex");
    // The current textures are bound before the target flips, so that the material reads the old
    // state while it draws the new one.
    commands.SetGlobalTexture(flowTex, velTex);
    commands.SetGlobalTexture(subTex, paramTex);
    target.Flip();
    CommandBufferExt::Blit(commands, target, material);
}

void FlowField::AppendCommand(CommandBuffer& commands) {
    static const PropertyId targetSize("_TargetSize"), flowParams("_FlowParams"), boundTex("_BoundTex"),
        flowmapTex("_AffectedFlowmapTex"), heightmapTex("_AffectedHeightmapTex");
    static CachedMaterial advect{"Hidden/Flow/Advect"};
    static CachedMaterial advectWithFlowmap{"Hidden/Flow/AdvectWithFlowmap"};
    static CachedMaterial advectWithHeightmap{"Hidden/Flow/AdvectWithHeightmap"};
    static CachedMaterial divergence{"Hidden/Flow/Divergence"};
    static CachedMaterial jacobi{"Hidden/Flow/Jacobi"};
    static CachedMaterial jacobiBound{"Hidden/Flow/JacobiBound"};
    static CachedMaterial gradient{"Hidden/Flow/Gradient"};
    static CachedMaterial velBound{"Hidden/Flow/VelBound"};
    constexpr float cell = 1, step = 0.1f;

    Vector2 size = velTex.Size().ToVector();
    commands.SetGlobalVector(targetSize, {1 / size.x, 1 / size.y, size.x, size.y});
    commands.SetGlobalVector(flowParams, {cell, step, 0.25f, dissipation});
    if (boundTexture) {
        commands.SetGlobalTexture(boundTex, boundTexture);
        Flip(commands, velTex, velBound.Value());
    }
    if (affectedFlowmapTexture) {
        commands.SetGlobalTexture(flowmapTex, affectedFlowmapTexture);
        Flip(commands, velTex, advectWithFlowmap.Value());
    } else if (affectedHeightmapTexture) {
        commands.SetGlobalTexture(heightmapTex, affectedHeightmapTexture);
        Flip(commands, velTex, advectWithHeightmap.Value());
    } else {
        Flip(commands, velTex, advect.Value());
    }
    Flip(commands, paramTex, divergence.Value());
    // The number of rounds has to stay odd: with the divergence pass, the parameters flip 1 + 3 =
    // 4 times. The velocity flips twice, or 4 times with walls, counting the gradient pass.
    // Otherwise a step executed again would not start from its own result.
    for (int i = 0; i < 3; i++) Flip(commands, paramTex, boundTexture ? jacobiBound.Value() : jacobi.Value());
    if (boundTexture) Flip(commands, velTex, velBound.Value());
    // Both textures have now been flipped an even number of times.
    Flip(commands, velTex, gradient.Value());
}

}  // namespace Zelk
