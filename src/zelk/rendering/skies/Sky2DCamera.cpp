/*
 * Sets up a camera for flat scenes together with a second one that renders into a transparent
 * texture, and makes that texture anew when the game's resolution changes. The two passes below
 * work apart from the camera: SkyPass paints a sky in two steps from a cloud texture, and
 * CloudPass draws bare clouds into the target of its own camera. Make hands the new texture to a
 * SkyPass on the same object.
 */
#include "zelk/rendering/skies/Sky2DCamera.h"

#include "engine/rendering/Camera.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/lookups/CachedShaderKeyword.h"
#include "zelk/rendering/passes/CommandBufferExt.h"
#include "zelk/rendering/skies/Sky2DPass.h"
#include "zelk/rendering/targets/RenderTextureDiscardContentsManager.h"

namespace Zelk {
namespace {

CachedMaterial sky2DMat{"Zelk/Sky2D/Sunset"};
CachedMaterial sky2DPostMat{"Zelk/Sky2D/SunsetPost"};
CachedMaterial sky2DCloudMat{"Zelk/Sky2D/Cloud"};

}  // namespace

const Type<Sky2DCamera> Sky2DCamera::type{"Zelk::Sky2DCamera", Component::type, {}, {.needs = &Camera::type}};
const Type<Sky2DCamera::SkyPass> Sky2DCamera::SkyPass::type{
    "Zelk::Sky2DCamera.SkyPass",
    Component::type,
    {{"transparentRT", &SkyPass::Transparent, &SkyPass::SetTransparent}}};
const Type<Sky2DCamera::CloudPass> Sky2DCamera::CloudPass::type{"Zelk::Sky2DCamera.CloudPass",
                                                                Component::type};

void Sky2DCamera::OnStart() {
    const Ref<SceneObject>& object = GetSceneObject();
    destroyer = object->AddComponent<ObjectDestroyerQuorvel>();

    maincamera = object->TryGetComponent<Camera>();
    maincamera->depth = 3;
    // Only depth is cleared, so the colours that are already there stay behind the scene.
    maincamera->clearMode = ClearMode::Depth;
    maincamera->isOrthographic = true;
    maincamera->cullingMask = ~0u;
    maincamera->hasShadows = false;
    Vector3 position = GetTransform()->Position();
    GetTransform()->SetPosition({position.x, position.y, -30});

    // A sky that the scene brings along keeps its saved values.
    if (!object->TryGetComponent<Sky2DPass>()) object->AddComponent<Sky2DPass>();

    transparentcamera = SceneObject::Create("TransparentCamera", GetTransform())->AddComponent<Camera>();
    // It sees no layer and clears to transparent, so its picture is empty but for what passes add.
    transparentcamera->SetSettings({.depth = 1,
                                    .cullingMask = 0,
                                    .clearMode = ClearMode::Color,
                                    .background = Color::Clear(),
                                    .isOrthographic = true,
                                    .hasShadows = false});

    // Comes last, since Make uses the destroyer and both cameras.
    ScreenResolutionManager::Instance()->GameResolution().Subscribe(this, [this](Size2D) { Make(); });
}

void Sky2DCamera::Make() {
    static const CachedShaderKeyword imageFilter{"IMAGE_FILTER_MODE"};
    static const CachedShaderKeyword doublePhotos{"IMAGE_FILTER_DOUBLE_PHOTOS_MODE"};
    destroyer->DestroyAllResources();
    imageFilter.Disable();
    doublePhotos.Disable();

    transparentRT.Create(ScreenResolutionManager::GameSize());
    RenderTextureDiscardContentsManager::Instance()->Register(transparentRT);
    transparentcamera->targetTexture = transparentRT.Raw();
    transparentcamera->aspect = maincamera->Aspect();
    // Holds the camera itself instead of this, so it does not depend on the component, and checks
    // it because the camera may be gone first.
    destroyer->AddPostProcess([camera = transparentcamera] {
        if (camera) camera->targetTexture = nullptr;
    });
    // A SkyPass is optional; one that is there would otherwise keep the target from before.
    if (auto simple = GetSceneObject()->TryGetComponent<SkyPass>()) simple->Setup(transparentRT);
}

// Both cameras have to show the same stretch of the world, also while the main one zooms.
void Sky2DCamera::OnLateUpdate() { transparentcamera->orthographicSize = maincamera->orthographicSize; }

void Sky2DCamera::SkyPass::Pass::Execute(PassContext& context) {
    static const PropertyId cloudTex("_CloudTex"), backgroundTex("_BGTex");
    // A SkyPass publishes no weather, which would have brought this along.
    Clouds::PublishStuff();
    CommandBuffer& commands = context.commands;
    // A quarter in each direction: a game of 1920 by 1080 gets a sky of 480 by 270.
    Size2D size = ScreenResolutionManager::GameSize() * 0.25f;
    skyRT.GetTemporaryRT(commands, {.width = size.width, .height = size.height});
    {
        auto scope = CommandBufferExt::BeginSampleScope(commands, "P_Sky2D");
        // Set right before the blit, because Sky2DPass uses the same global name for its own
        // clouds.
        commands.SetGlobalTexture(cloudTex, transparentRT);
        CommandBufferExt::Blit(commands, skyRT, sky2DMat.Value());
    }
    {
        auto scope = CommandBufferExt::BeginSampleScope(commands, "P_Sky2DPost");
        // The second step reads the small sky and writes at the size of the camera's target, so
        // skyRT may be released only after it.
        commands.SetGlobalTexture(backgroundTex, skyRT);
        int pass = SeededSky::PassOfHour(sky2DPostMat.Value());
        CommandBufferExt::Blit(commands, context.color, sky2DPostMat.Value(), pass);
    }
    skyRT.ReleaseTemporaryRT(commands);
}

void Sky2DCamera::CloudPass::Pass::Execute(PassContext& context) {
    Clouds::PublishStuff();
    // The kind comes from whoever published last; with None the target stays untouched.
    Clouds::Draw(context.commands, context.color, sky2DCloudMat.Value());
}

}  // namespace Zelk
