/*
 * Records the shader passes that move a liquid and the ink it carries. FlowField keeps velocity
 * and parameters in double textures: a step advects the velocity, computes the divergence, refines
 * the parameters in a few Jacobi rounds and then corrects the velocity with the gradient pass.
 * InkField reads a flow texture to shift its own picture. Passes read one texture of a pair and
 * write the other, and inputs travel through global shader properties, so the order of recording
 * matters.
 */
#include "geometry/simulation/FlowField.h"

#include "core/lookups/CachedObjects.h"
#include "rendering/passes/CommandBufferExt.h"
#include "rendering/targets/RenderTextureUtil.h"

namespace Zelk {
namespace {

// For 256 by 144 this gives 1/256, 1/144, 256, 144, so shaders can step by one pixel without
// dividing.
Vector4 TargetSize(Size2D size) {
    Vector2 pixels{float(size.width), float(size.height)};
    return {1 / pixels.x, 1 / pixels.y, pixels.x, pixels.y};
}

}  // namespace

// Both textures of each pair are cleared, so neither starts with undefined content.
FlowField::FlowField(Size2D size) {
    for (RenderTarget* target : {&velTex, &paramTex}) {
        target->Create(
            {.width = size.width, .height = size.height, .format = RenderTextureUtil::RTF_RGHalf()}, true);
        RenderTextureUtil::ClearColor(target->Raw(), Color::Clear());
        RenderTextureUtil::ClearColor(target->Raw2(), Color::Clear());
    }
}

// The inputs are bound before the flip, so the shader reads the latest state while the blit writes
// to the other texture. Flipping first would bind the texture being written as its own input.
void FlowField::Flip(CommandBuffer& commands, RenderTarget& target, const Ref<Material>& material) {
    commands.SetGlobalTexture("_FlowTex", velTex.Raw());
    commands.SetGlobalTexture("_SubTex", paramTex.Raw());
    target.Flip();
    CommandBufferExt::Blit(commands, target, material);
}

void FlowField::AppendCommand(CommandBuffer& commands) {
    static CachedMaterial matAdvect{"Hidden/Flow/Advect"},
        matAdvectWithHeightmap{"Hidden/Flow/AdvectWithHeightmap"},
        matAdvectWithFlowmap{"Hidden/Flow/AdvectWithFlowmap"}, matDivergence{"Hidden/Flow/Divergence"},
        matJacobi{"Hidden/Flow/Jacobi"}, matJacobiBound{"Hidden/Flow/JacobiBound"},
        matGradient{"Hidden/Flow/Gradient"}, matVelBound{"Hidden/Flow/VelBound"};
    constexpr float dx = 1, dt = 0.1f;
    // Must stay odd. With the divergence pass it makes four flips of paramTex, and velTex flips
    // two or four times, so a recorded step ends on the textures it began with and can be executed
    // again.
    constexpr int rounds = 3;

    commands.SetGlobalVector("_TargetSize", TargetSize(velTex.Size()));
    commands.SetGlobalVector("_FlowParams", {dx, dt, 0.25f, Dissipation});
    if (boundTexture) {
        // Stays bound for the later Jacobi and boundary passes, which do not set it again.
        commands.SetGlobalTexture("_BoundTex", boundTexture);
        Flip(commands, velTex, matVelBound.Value());
    }
    if (affectedFlowmapTexture) {
        commands.SetGlobalTexture("_AffectedFlowmapTex", affectedFlowmapTexture);
        Flip(commands, velTex, matAdvectWithFlowmap.Value());
    } else if (affectedHeightmapTexture) {
        commands.SetGlobalTexture("_AffectedHeightmapTex", affectedHeightmapTexture);
        Flip(commands, velTex, matAdvectWithHeightmap.Value());
    } else {
        Flip(commands, velTex, matAdvect.Value());
    }
    Flip(commands, paramTex, matDivergence.Value());
    for (int i = 0; i < rounds; i++)
        Flip(commands, paramTex, boundTexture ? matJacobiBound.Value() : matJacobi.Value());
    if (boundTexture) Flip(commands, velTex, matVelBound.Value());
    Flip(commands, velTex, matGradient.Value());
}

InkField::InkField(Size2D size, RenderFormat format) {
    ink.Create({.width = size.width, .height = size.height, .format = format}, true);
    ink.MarkRestoreExpected();
    RenderTextureUtil::ClearColor(ink.Raw(), Color::Clear());
    RenderTextureUtil::ClearColor(ink.Raw2(), Color::Clear());
}

// Dividing by the size turns pixels into texture coordinates: a factor of 2 on a width of 256
// becomes 1/128.
void InkField::AppendCommand(CommandBuffer& commands, const Ref<RenderTexture>& flow, float factor,
                             float vanish) {
    static CachedMaterial matFlowInk{"Hidden/Flow/FlowInk"};
    Size2D size = ink.Size();
    commands.SetGlobalVector("_FlowFactor",
                             {factor / float(size.width), factor / float(size.height), 0, vanish});
    commands.SetGlobalTexture("_FlowTex", flow);
    // An even number of passes brings the result back to the texture that was current at the
    // start, so the recording can be repeated. Each pass applies the whole factor and vanish.
    for (int i = 0; i < 2; i++) {
        commands.SetGlobalTexture("_InkTex", ink.Raw());
        ink.Flip();
        CommandBufferExt::Blit(commands, ink, matFlowInk.Value());
    }
}

}  // namespace Zelk
