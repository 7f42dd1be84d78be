/*
 * Turns the alpha of the UI into ink, waves, a shadow and a texture for other shaders. Each Begin
 * makes the effect's own targets at a reduced size and hands CreateBase what is to be shown; each
 * Draw reads `withUIAlpha` and blits into these targets. The ink and the waves are simulations,
 * which record their steps into `updateCmd` in Begin, while Draw feeds the UI into them. Effects
 * that ask for a double buffer also compare the alpha with that of the step before.
 */
#include "zelk/ui/effects/UIImageEffects.h"

#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/rendering/targets/RenderTextureSnapshotEx.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {
namespace {

// A global property that three of the effects share, so each Draw has to set it again before the
// blit that reads it.
const PropertyId formerAlpha("_SubTex");

Size2D GameSize() { return ScreenResolutionManager::GameSize(); }

void CreateCleared(RenderTarget& target, Size2D size, RenderFormat format, Color color = Color::Clear()) {
    target.Create(size, format);
    RenderTextureUtil::ClearColor(target.Raw(), color);
}

}  // namespace

const Type<InkUIEffect> InkUIEffect::type{"Zelk::InkUIEffect", UIImageEffectBase::type};
const Type<WaveUIEffect> WaveUIEffect::type{"Zelk::WaveUIEffect", UIImageEffectBase::type};
const Type<ShadowUIEffect> ShadowUIEffect::type{"Zelk::ShadowUIEffect", UIImageEffectBase::type};
const Type<UIEffectAlpha> UIEffectAlpha::type{"Zelk::UIEffectAlpha", UIImageEffectBase::type};

void InkUIEffect::Begin() {
    Size2D size = GameSize().AdjustedMaxSize(256);
    CreateCleared(flowAddTex, size, RenderTextureUtil::RTF_RGHalf());
    flowField.emplace(size.width, size.height);
    flowField->SetDissipation(0.9f);
    flowField->SetAffectedFlowmap(flowAddTex.Raw());
    Size2D inkSize = GameSize().AdjustedMaxSize(512);
    inkField.emplace(inkSize.width, inkSize.height, RenderTextureUtil::RTF_RFixed());
    // The flow is recorded before the ink, because the ink is carried by the velocity texture that
    // the flow writes.
    flowField->AppendCommand(updateCmd);
    inkField->AppendCommand(updateCmd, flowField->VelocityTexture(), 4, 0.05f);
    CreateBase(size, inkField->InkTexture(), "Zelk/UI/BlitInk", true);
}

void InkUIEffect::Draw(CommandBuffer& commands) {
    static CachedMaterial matAddInkFlow{"Zelk/UI/AddInkFlow"}, matMixScreenInk{"Zelk/UI/MixScreenInk"};
    commands.SetGlobalTexture(formerAlpha, withUIAlpha.Raw2());
    // The flow field was given this target as its flowmap in Begin, so the blit is how the UI gets
    // to stir the ink.
    commands.Blit(withUIAlpha, flowAddTex, matAddInkFlow.Value());
    commands.Blit(withUIAlpha, inkField->InkTexture(), matMixScreenInk.Value());
    RenderTextureSnapshotEx::Snapshot(flowField->VelocityTexture(), commands);
}

void InkUIEffect::End() {
    flowField.reset();
    inkField.reset();
}

void WaveUIEffect::Begin() {
    Size2D size = GameSize().AdjustedMaxSize(256);
    CreateCleared(canvasTex, GameSize() * 0.5f, RenderFormat::Argb32, {0.5f, 0.5f, 0, 0});
    CreateBase(size, canvasTex.Raw(), "Zelk/UI/BlitWave", true);
    waveField.emplace(size.width, size.height, false);
    waveField->dampingVel = 0.9f;
    // Comes after CreateBase, which is told the size of the alpha, since the field is handed the
    // texture that `withUIAlpha` has at this moment.
    waveField->boundTexture = withUIAlpha.Raw();
    waveField->AppendCommand(updateCmd);
}

void WaveUIEffect::Draw(CommandBuffer& commands) {
    static CachedMaterial matMakeWave{"Zelk/UI/MakeWave"}, matAddWave{"Zelk/UI/AddWave"};
    // The picture is made from the heights before the UI adds to them below, so a new ripple
    // enters the picture in a later step.
    commands.Blit(waveField->HeightTexture(), canvasTex, matMakeWave.Value());
    commands.SetGlobalTexture(formerAlpha, withUIAlpha.Raw2());
    commands.Blit(withUIAlpha, waveField->HeightTexture(), matAddWave.Value());
    RenderTextureSnapshotEx::Snapshot(waveField->HeightTexture(), commands);
}

void ShadowUIEffect::Begin() {
    Size2D size = GameSize() * 0.5f;
    CreateCleared(canvasTex, size, RenderFormat::Argb32);
    // No double buffer: the shadow depends only on where the UI is now, and Draw doesn't touch the
    // former alpha.
    CreateBase(size, canvasTex.Raw(), "Zelk/UI/BlitShadow", false);
}

void ShadowUIEffect::Draw(CommandBuffer& commands) {
    static CachedMaterial matMakeShadow{"Zelk/UI/MakeShadow"};
    // The blur works at half the size of the alpha, which is itself half of the screen: 1920 by
    // 1080 gives an alpha of 960 by 540 and a blur of 480 by 270. Its texture is to be read
    // between Ready and Finish.
    gblur.Ready(commands, withUIAlpha.Size() * 0.5f, withUIAlpha, 2);
    commands.Blit(gblur.GetTexture(), canvasTex, matMakeShadow.Value());
    gblur.Finish(commands);
}

const Ref<UIEffectAlpha>& UIEffectAlpha::Instance() { return SingletonUtil::Require<UIEffectAlpha>(); }

void UIEffectAlpha::Begin() {
    Size2D size = ScreenResolutionManager::RawSize() * 0.1f;
    CreateCleared(alphaTex, size, RenderTextureUtil::RTF_RFixed());
    CreateBase(size, nullptr, "", true);
}

void UIEffectAlpha::Draw(CommandBuffer& commands) {
    static CachedMaterial matAlphaFade{"Zelk/UI/AlphaFade"};
    commands.SetGlobalTexture(formerAlpha, withUIAlpha.Raw2());
    commands.Blit(withUIAlpha, alphaTex, matAlphaFade.Value());
    // This effect has no picture, so the global texture is its whole result. It is set after the
    // blit that fills it.
    commands.SetGlobalTexture("_Zelk_UIEffectFactorTex", alphaTex);
}

}  // namespace Zelk
