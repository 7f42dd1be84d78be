#include "zelk/app/transitions/TransitionCanvas.h"
#include "engine/graphics/Graphics.h"
#include "engine/scene/RectTransform.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/time/PerformanceInstrumentsManager.h"
#include "zelk/app/transitions/TransitionScreenCopies.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/core/pools/CommandBufferPool.h"
#include "zelk/rendering/passes/BluredMipsGenerator.h"
#include "zelk/scene_objects/RectTransformExt.h"

// How a transition is drawn: a copy of the screen goes through the effect, then through the transition, and
// is shown on the canvas. What a material asks for is told by the properties that it has: `_MainTex` for the
// copy, `_DepthTex` for the depth, `_BluredTex` for blurred levels, `_PrevTex` for its own last picture.
//
// Where drawing takes long, all of that is done in a smaller picture. A transition that has `_OldStays` draws
// only what comes over the old picture: behind it the canvas shows the copy itself, with words that can be
// read. That goes as soon as the screen is covered, or, where `_OldStays` is 1, fades while the new one
// comes. One that moves the old picture itself and costs little has `_StaysFine`, and is never drawn smaller
// for slow frames.

namespace Zelk {
namespace {

CachedMaterial blitRect{"Zelk/SceneTransition/BlitRect"};
CachedMaterial blitDepthRect{"Zelk/SceneTransition/BlitDepthRect"};
CachedMaterial blit{"Zelk/SceneTransition/Blit"};

bool Has(const Ref<Material>& material, PropertyId property) {
    return material && material->HasProperty(property);
}

Vector4 Join(Vector2 a, Vector2 b) { return {a.x, a.y, b.x, b.y}; }
Vector2 SizeOfScreen() { return ScreenResolutionManager::RawSize().ToVector(); }
Size2D Whole(Vector2 size) { return {std::max(int(size.x), 1), std::max(int(size.y), 1)}; }

}  // namespace

void TransitionCanvas::ChooseArea() {
    MinMax range = GetScreenRange(Ref<RectTransform>(&targetImage->GetRect()));
    area = {range.min, range.max};
    if (area.Size().x < 2 || area.Size().y < 2) area = {{}, SizeOfScreen()};
}

void TransitionCanvas::ChooseRate(const Material& transition) {
    constexpr float least = 0.2f, quickFrame = 20;  // In milliseconds.
    const ScreenResolutionManager& resolution = *ScreenResolutionManager::Instance();
    float finest = resolution.GetDPIAt(resolution.GameDPIIndex()) / ScreenResolutionManager::Dpi();
    float frame = transition.HasProperty("_StaysFine")
                      ? 0
                      : PerformanceInstrumentsManager::Instance()->GpuRenderTimeMilliSeconds();
    float wanted = std::min(finest, 1.f) * captureMaxRate * quickFrame / std::max(frame, quickFrame);
    wanted = std::max(wanted, std::min(least, captureMaxRate));
    // New targets cost something, too.
    if (updateCounter == 0 || wanted < 0.95f * rate) rate = wanted;
}

void TransitionCanvas::SetShaderValue(CommandBuffer& commands) const {
    Vector2 screen = SizeOfScreen();
    Vector2 size = WorkingSize();
    Vector2 touch = confirmedStartPoint.ToScreen01();
    bool isOnCanvas = confirmedStartPoint.kind == AttentionPoint::Kind::ScreenCenter ||
                      confirmedStartPoint.kind == AttentionPoint::Kind::Screen01;
    bool isFull = AreClose(area.min, {}) && AreClose(area.max, screen);
    if (!isFull && isOnCanvas) touch = touch * (area.min + area.max) / area.Size();
    auto random = [] { return RandExt::NextFloat(Xor128::Instance()); };

    commands.SetGlobalVector("_TransitionProgressParam",
                             {fadeout, fadeing, fadein, realTime - param.fadeStartTime});
    commands.SetGlobalVector("_TransitionTimeParam",
                             {param.fadeoutTime, param.fadeingTime, param.fadeinTime,
                              param.fadeoutTime + param.fadeingTime + param.fadeinTime});
    commands.SetGlobalVector("_TransitionRandomParam", Join(randomValue, {random(), random()}));
    commands.SetGlobalVector("_TransitionTouchPos", Join(touch, {size.x / size.y, 0}));
    commands.SetGlobalVector("_TransitionCanvasRect", Join(area.min / screen, area.max / screen));
    commands.SetGlobalVector("_TransitionCanvasParam", Join(size, {1 + 1 / size.x, 1 + 1 / size.y}));
}

/// What has a memory is given its last picture, and draws into the other target.
TargetId TransitionCanvas::DrawStage(CommandBuffer& commands, const Ref<Material>& material,
                                     const TargetId& source, RenderTarget (&targets)[2]) const {
    bool hasMemory = Has(material, "_PrevTex");
    RenderTarget& target = targets[hasMemory ? updateCounter % 2 : 0];
    bool isNew = target.Create(Whole(WorkingSize()));
    if (hasMemory) {
        RenderTarget& last = targets[(updateCounter + 1) % 2];
        isNew |= last.Create(Whole(WorkingSize()));
        if (isNew || updateCounter == 0) commands.Blit(source, last);
        material->SetTexture("_PrevTex", last.Raw());
    }
    if (capturedDepth.Raw()) material->SetTexture("_DepthTex", capturedDepth.Raw());
    commands.Blit(source, target, material);
    return target;
}

void TransitionCanvas::ShowOldPicture(const Material& transition, const Ref<Material>& effect) const {
    Vector2 screen = SizeOfScreen();
    Ref<Texture> old = sourceTexture;
    Vector4 rect{0, 0, 1, 1};
    if (effect) {
        old = changerTargets[Has(effect, "_PrevTex") ? updateCounter % 2 : 0].Raw();
    } else if (!old) {
        old = TransitionScreenCopyRenderTextureHolder::Instance()->Captured();
        rect = Join(area.min / screen, area.max / screen);
    }
    float alpha = 0;
    if (old && transition.HasProperty("_OldStays"))
        alpha = fadein > 0 ? transition.GetFloat("_OldStays") * (1 - fadein) : 1;
    Material& shown = *blit.Value();
    shown.SetTexture("_OldTex", old);
    shown.SetVector("_OldRect", rect);
    shown.SetFloat("_OldAlpha", alpha);
    shown.SetKeyword("COARSE", rate < 1);
}

void TransitionCanvas::UpdateMaterial() {
    Ref<Material> transition = (isSecondHalf ? param.fadeinTransition : param.transition).GetMaterial();
    if (!transition) return;
    Ref<Material> effect = param.effect.IsEmpty() ? nullptr : param.effect.GetMaterial();
    auto isWanted = [&](PropertyId property) { return Has(transition, property) || Has(effect, property); };
    if (updateCounter == 0) ChooseArea();
    // A memory is lost with its targets.
    if (updateCounter == 0 || !Has(effect ? effect : transition, "_PrevTex")) ChooseRate(*transition);

    auto commands = CommandBufferPool::Rent("Transition");
    SetShaderValue(*commands);

    TargetId source = Texture2D::White();
    if (sourceTexture) {
        source = sourceTexture;
    } else if (isWanted("_MainTex")) {
        Size2D size = Whole(WorkingSize());
        size = {(size.width + 3) / 4 * 4, (size.height + 3) / 4 * 4};
        bool isNew = captured.Create({.width = size.width, .height = size.height, .mipCount = 3});
        if (isNew || updateCounter == 0) {
            commands->Blit(TransitionScreenCopyRenderTextureHolder::Instance()->Captured(), captured,
                           blitRect.Value());
            if (isWanted("_BluredTex")) {
                BluredMipsGenerator::Instance()->Generate(captured, size, RenderFormat::Argb32, *commands);
                captured.Raw()->SetFilter(FilterMode::Trilinear);
            }
        }
        source = captured;
    }
    if (isWanted("_DepthTex")) {
        Size2D size = Whole(WorkingSize());
        bool isNew = capturedDepth.Create(
            {.width = size.width, .height = size.height, .depthBits = 24, .format = RenderFormat::Depth});
        if (isNew || updateCounter == 0)
            commands->Blit(TransitionScreenCopyDepthRenderTextureHolder::Instance()->Captured(),
                           capturedDepth, blitDepthRect.Value());
    }

    if (effect) source = DrawStage(*commands, effect, source, changerTargets);
    DrawStage(*commands, transition, source, transitionTargets);
    Graphics::Execute(*commands);
    ShowOldPicture(*transition, effect);

    const RenderTarget& drawn = transitionTargets[Has(transition, "_PrevTex") ? updateCounter % 2 : 0];
    targetImage->SetTexture(drawn.Raw());
    targetImage->SetMaterial(blit.Value());
    targetImage->SetColor(Color::White());
    updateCounter++;
}

void TransitionCanvas::ReleaseTargets() {
    for (RenderTarget& target : transitionTargets) target.Release();
    for (RenderTarget& target : changerTargets) target.Release();
}

}  // namespace Zelk
