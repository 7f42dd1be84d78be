/*
 * Moves waves on by one step with blits that run on the graphics card. A step copies the heights
 * to a second texture, computes the new ones from that copy into the first, and then derives the
 * normals from the new heights if there is a texture for them.
 */
#include "zelk/geometry/fields/WaveField.h"

#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/geometry/fields/Brush.h"
#include "zelk/rendering/passes/CommandBufferExt.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {

WaveField::WaveField(int width, int height, bool enableNormal) {
    RenderTextureDescription description{
        .width = width, .height = height, .format = RenderTextureUtil::RTF_RGHalf()};
    heightTex.Create(description, true);
    Brush::PaintAll(heightTex.Raw(), Brush::Mode::OverwriteFloat2, {});
    // Without normals normalTex stays empty, and AppendCommand goes by that.
    if (!enableNormal) return;
    description.width *= 2;
    description.height *= 2;
    normalTex.Create(description);
}

void WaveField::Dispose() {
    heightTex.Dispose();
    normalTex.Dispose();
}

void WaveField::AppendCommand(CommandBuffer& commands) {
    static const PropertyId mainTex("_MainTex"), viscosityId("_Viscosity"), targetSize("_TargetSize"),
        boundTex("_BoundTex");
    static CachedMaterial update{"Hidden/Wave/Update"};
    static CachedMaterial updateBound{"Hidden/Wave/UpdateBound"};
    static CachedMaterial makeNormal{"Hidden/Wave/MakeNormal"};

    // The update reads this copy, since a pass cannot reliably read the texture that it draws to.
    commands.Blit(heightTex.Raw(), heightTex.Raw2());
    commands.SetGlobalTexture(mainTex, heightTex.Raw2());
    // A viscosity of 1 gives {1, 0.2, 0.99, 0.95}. The numbers are stored in the commands, so a
    // change needs a new recording.
    commands.SetGlobalVector(viscosityId, {viscosity, 1 / (viscosity + 4), dampingVel, dampingPos});
    Vector2 size = heightTex.Size().ToVector();
    commands.SetGlobalVector(targetSize, {1 / size.x, 1 / size.y, size.x, size.y});
    if (boundTexture) commands.SetGlobalTexture(boundTex, boundTexture);
    CommandBufferExt::Blit(commands, heightTex, boundTexture ? updateBound.Value() : update.Value());
    if (!normalTex.IsEmpty()) {
        commands.SetGlobalTexture(mainTex, heightTex.Raw());
        commands.SetGlobalTexture(boundTex, boundTexture);
        CommandBufferExt::Blit(commands, normalTex, makeNormal.Value());
    }
    // Things without a picture of their own would show this one.
    commands.SetGlobalTexture(mainTex, {});
}

}  // namespace Zelk
