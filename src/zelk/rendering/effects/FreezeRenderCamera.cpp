#include "zelk/rendering/effects/FreezeRenderCamera.h"

#include "engine/base/Time.h"
#include "engine/scene/FrameLoop.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/objects/VantorObjectExtension.h"
#include "zelk/rendering/passes/CommandBufferExt.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {
namespace {

const CachedLayerName freeze{"Freeze"};
const CachedLayerName normal{"Default"};
const PropertyId colorTexture("_ColorTexture"), depthTexture("_DepthTexture");
CachedFindObjectOfType<FreezeRenderCamera> cam;

}  // namespace

const Type<FreezeRenderCamera> FreezeRenderCamera::type{
    "Zelk::FreezeRenderCamera", Component::type, {}, {.needs = &Camera::type}};

void FreezeRenderCamera::OnCreate() {
    mainCamera = GetSceneObject()->TryGetComponent<Camera>();
    defaultCullingMask = mainCamera->cullingMask;
    clearFlags = mainCamera->clearMode;
    FrameLoop::OnEndOfFrame().Subscribe(this, [this] { FinishFrame(); });
}

void FreezeRenderCamera::OnEnable() {
    if (screenTex.IsEmpty()) return;  // Before the start.
    // This frame still shows everything; what is frozen then fades into it.
    capture = dirtyFlag = true;
    fadeAlpha = 0;
}

void FreezeRenderCamera::OnStart() {
    ScreenResolutionManager::Instance()->GameResolution().Subscribe(this, [this](Size2D) { MakeTextures(); });
}

void FreezeRenderCamera::OnDisable() {
    if (!mainCamera) return;
    mainCamera->cullingMask = defaultCullingMask;
    mainCamera->clearMode = clearFlags;
}

void FreezeRenderCamera::OnDestroy() {
    for (RenderTarget* target : {&screenTex, &screenDepthTex, &fadeTex}) target->Release();
}

void FreezeRenderCamera::MakeTextures() {
    Size2D size = ScreenResolutionManager::GameSize();
    screenTex.Create(size);
    screenDepthTex.Create(
        {.width = size.width, .height = size.height, .depthBits = 24, .format = RenderFormat::Depth});
    fadeTex.Create(size);
    RenderTextureUtil::ClearColor(fadeTex.Raw(), Color::Black());
    fadeAlpha = 1;
    if (IsActiveAndEnabled()) Capture();
}

void FreezeRenderCamera::Capture() {
    capture = true;
    mainCamera->clearMode = clearFlags;
    mainCamera->cullingMask = freeze.Mask();
}

void FreezeRenderCamera::FinishFrame() {
    if (!IsActiveAndEnabled() || screenTex.IsEmpty()) return MoveObjects();
    if (capture) mainCamera->cullingMask = defaultCullingMask & freeze.InvertedMask();
    capture = false;
    if (IsPending()) {
        MoveObjects();
        dirtyFlag = false;
        fadeAlpha = 1 + 5 * Time::UnscaledDelta();
        Capture();
    } else {
        // The stored picture covers everything.
        mainCamera->clearMode = ClearMode::Nothing;
    }
    if (fadeAlpha > 0) fadeAlpha -= 5 * Time::UnscaledDelta();
}

void FreezeRenderCamera::MoveObjects() {
    for (const Ref<SceneObject>& object : std::exchange(freezeObjects, {}))
        if (object) object->SetLayerRecursively(freeze.Name());
    for (const Ref<SceneObject>& object : std::exchange(unfreezeObjects, {}))
        if (object) VantorObjectExtension::ReplaceLayerRecursively(object, normal.Name(), freeze.Name());
    for (const Ref<SceneObject>& object : std::exchange(destroyObjects, {})) DestroyNow(object);
}

void FreezeRenderCamera::GetPasses(std::vector<RenderPassBase*>& passes) {
    if (!IsActiveAndEnabled() || screenTex.IsEmpty()) return;
    passes.push_back(&beforePass);
    passes.push_back(&afterPass);
}

void FreezeRenderCamera::BeforePass::Execute(PassContext& context) {
    if (parent.capture) return;
    static CachedMaterial copyBefore{"Zelk/FreezeRenderBefore"};
    context.commands.SetGlobalTexture(colorTexture, parent.screenTex);
    context.commands.SetGlobalTexture(depthTexture, parent.screenDepthTex);
    CommandBufferExt::DrawBlit(context.commands, copyBefore.Value());
}

void FreezeRenderCamera::AfterPass::Execute(PassContext& context) {
    static CachedMaterial fade{"Zelk/Util/FadeScreen"}, copyAfter{"Zelk/FreezeRenderAfter"},
        copyRGBA{"Zelk/Util/CopyRGBA"};
    static const PropertyId colorId("_Color");
    CommandBuffer& commands = context.commands;
    // Without the picture that may still be fading over it.
    if (parent.capture) {
        commands.SetRenderTarget(parent.screenTex, parent.screenDepthTex);
        commands.SetGlobalTexture(colorTexture, context.color);
        CommandBufferExt::DrawBlit(commands, copyAfter.Value());
    }
    if (parent.fadeAlpha > 0) {
        fade.Value()->SetColor(colorId, Color::White().WithAlpha(parent.fadeAlpha));
        commands.Blit(parent.fadeTex, context.color, fade.Value());
    }
    if (parent.IsPending()) commands.Blit(context.color, parent.fadeTex, copyRGBA.Value());
}

namespace FreezeRenderCameraExtension {

void FreezeRenderObject(const Ref<SceneObject>& object) { cam.Value()->FreezeObject(object); }
void UnfreezeRenderObject(const Ref<SceneObject>& object) { cam.Value()->UnfreezeObject(object); }
void DestroyFreezeRenderObject(const Ref<SceneObject>& object) { cam.Value()->DestroyObject(object); }

}  // namespace FreezeRenderCameraExtension

}  // namespace Zelk
