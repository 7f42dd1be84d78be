/*
 * Records blurs into a command buffer. The Gaussian one runs in two steps, across into blur2RT and
 * then down into blurRT, while the simple one needs a single draw.
 */
#include "zelk/rendering/passes/GaussianBlur.h"

#include "zelk/core/lookups/CachedObjects.h"

namespace Zelk {

void GaussianBlur::Ready(CommandBuffer& commands, Size2D size, const TargetId& source, float blurScale,
                         bool temporaryRT) {
    static CachedMaterial mat{"Zelk/Blur/Gaussian"};
    static const PropertyId scaleId("_BlurScale");

    RenderTextureDescription description{.width = size.width, .height = size.height};
    blur2RT.GetTemporaryRT(commands, description);
    if (temporaryRT) {
        blurRT.GetTemporaryRT(commands, description);
    } else {
        blurRT.Create(description);
        // This texture is not a temporary one of the commands, so its name is bound for shaders
        // here.
        commands.SetGlobalTexture(blurRT.NameID(), blurRT);
    }

    // In texture coordinates, so that the blur is round whatever the shape.
    float reach = blurScale * float(size.MinElement());
    // At 1920 x 1080 and scale 1, x is 0.5625 and y is 1: the same distance in pixels along both
    // axes.
    float x = reach / float(size.width), y = reach / float(size.height);
    commands.SetGlobalVector(scaleId, {x, 0, -x, 0});
    commands.Blit(source, blur2RT, mat.Value());
    // Recorded between the two draws, since both read the same global value.
    commands.SetGlobalVector(scaleId, {0, y, 0, -y});
    commands.Blit(blur2RT, blurRT, mat.Value());
    blur2RT.ReleaseTemporaryRT(commands);
}

void GaussianBlur::Finish(CommandBuffer& commands) {
    // Unbinds the name before the texture is given up, so that shaders do not go on reading it.
    if (blurRT.Raw()) commands.SetGlobalTexture(blurRT.NameID(), {});
    blurRT.ReleaseTemporaryRT(commands);
}

void SimpleBlur::Ready(CommandBuffer& commands, Size2D size, const TargetId& source) {
    static CachedMaterial mat{"Zelk/Blur/Blur"};
    blurRT.GetTemporaryRT(commands, {.width = size.width, .height = size.height});
    commands.Blit(source, blurRT, mat.Value());
}

}  // namespace Zelk
