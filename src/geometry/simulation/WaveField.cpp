/*
 * Simulates ripples with one update pass per recorded step, and a second pass for normals if
 * enabled. The step copies the heights aside and writes the new state back into the same texture,
 * so HeightTexture stays the same and whatever was drawn into it enters the next step.
 */
#include "geometry/simulation/WaveField.h"

#include "core/lookups/CachedObjects.h"
#include "rendering/passes/CommandBufferExt.h"
#include "rendering/targets/RenderTextureUtil.h"

namespace Zelk {

WaveField::WaveField(Size2D size, bool enableNormal) : enableNormal(enableNormal) {
    RenderFormat format = RenderTextureUtil::RTF_RGHalf();
    heightTex.Create({.width = size.width, .height = size.height, .format = format}, true);
    heightTex.MarkRestoreExpected();
    // The second texture needs no clearing, since each step overwrites it before reading it.
    RenderTextureUtil::ClearColor(heightTex.Raw(), Color::Clear());
    if (!enableNormal) return;
    normalTex.Create({.width = 2 * size.width, .height = 2 * size.height, .format = format});
    normalTex.MarkRestoreExpected();
}

void WaveField::AppendCommand(CommandBuffer& commands) {
    static CachedMaterial matUpdateBound{"Hidden/Wave/UpdateBound"}, matUpdate{"Hidden/Wave/Update"},
        matMakeNormal{"Hidden/Wave/MakeNormal"};
    static const PropertyId state("_MainTex"), bound("_BoundTex");
    float width = float(heightTex.Size().width), height = float(heightTex.Size().height);
    commands.Blit(heightTex, heightTex.Raw2());
    commands.SetGlobalTexture(state, heightTex.Raw2());
    // A Viscosity of 1 gives the factor 1/5; it must not be -4.
    commands.SetGlobalVector("_Viscosity", {Viscosity, 1 / (Viscosity + 4), DampingVel, DampingPos});
    commands.SetGlobalVector("_TargetSize", {1 / width, 1 / height, width, height});
    if (BoundTexture) commands.SetGlobalTexture(bound, BoundTexture);
    CommandBufferExt::Blit(commands, heightTex, BoundTexture ? matUpdateBound.Value() : matUpdate.Value());
    if (!enableNormal) return;
    commands.SetGlobalTexture(state, heightTex.Raw());
    // Without a bound texture the default target replaces any earlier binding, since FlowField
    // uses the same global name.
    commands.SetGlobalTexture(bound, BoundTexture ? TargetId(BoundTexture) : TargetId());
    CommandBufferExt::Blit(commands, normalTex, matMakeNormal.Value());
}

}  // namespace Zelk
