/*
 * Moves pictures along with a flow by drawing to and fro between the two textures of a target. A
 * step ends in the texture it began with, so it can be executed again and again, and whatever the
 * material does happens twice in it. The flow, and for mud the normals, are bound once and serve
 * both draws.
 */
#include "zelk/geometry/fields/InkField.h"

#include "engine/graphics/Graphics.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/rendering/passes/CommandBufferExt.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {
namespace {

CachedMaterial flowInk{"Hidden/Flow/FlowInk"};
CachedMaterial flowMuddy{"Hidden/Flow/Muddy"};

/// There and back, so that the result is in front again.
void DrawTwice(CommandBuffer& commands, const RenderTarget& target, PropertyId source,
               const Ref<Material>& material) {
    commands.SetGlobalTexture(source, target.Raw());
    CommandBufferExt::Blit(commands, target.Raw2(), material);
    // The source has to change along with the target, since a draw must not read the texture it
    // writes.
    commands.SetGlobalTexture(source, target.Raw2());
    CommandBufferExt::Blit(commands, target.Raw(), material);
}

}  // namespace

InkField::InkField(int width, int height, RenderFormat format) {
    ink.Create({.width = width, .height = height, .format = format}, true);
    RenderTextureUtil::ClearColor(ink.Raw(), Color::Clear());
}

void InkField::AppendCommand(CommandBuffer& commands, const TargetId& flow, float factor, float vanish) {
    static const PropertyId flowFactor("_FlowFactor"), flowTex("_FlowTex"), inkTex("_InkTex");
    Vector2 size = ink.Size().ToVector();
    // Dividing by the size turns texels into shares of the texture: a factor of 2 at a width of
    // 256 gives 2 / 256 = 0.0078125.
    commands.SetGlobalVector(flowFactor, {factor / size.x, factor / size.y, 0, vanish});
    commands.SetGlobalTexture(flowTex, flow);
    DrawTwice(commands, ink, inkTex, flowInk.Value());
}

MuddyField::MuddyField(int width, int height) {
    muddy.Create({.width = width, .height = height}, true);
    for (const Ref<RenderTexture>& texture : {muddy.Raw(), muddy.Raw2()})
        Graphics::Blit({}, texture, flowMuddy.Value(), 1);
}

void MuddyField::AppendCommand(CommandBuffer& commands, const TargetId& flow, const TargetId& normal) {
    static const PropertyId targetSize("_TargetSize"), flowTex("_FlowTex"), normalTex("_NormalTex"),
        muddyTex("_MuddyTex");
    Vector2 size = muddy.Size().ToVector();
    // FlowField sets the same global property to its own size, so each step has to set it anew
    // before it draws.
    commands.SetGlobalVector(targetSize, {1 / size.x, 1 / size.y, size.x, size.y});
    commands.SetGlobalTexture(flowTex, flow);
    commands.SetGlobalTexture(normalTex, normal);
    DrawTwice(commands, muddy, muddyTex, flowMuddy.Value());
}

}  // namespace Zelk
