/*
 * Draws a sky in layers and keeps them between frames. Process moves the sun and the wind,
 * GetPasses works out where the sun stands and publishes it, and the pass redraws the layers when
 * that is due and then puts the result into the camera's picture. Clouds come first, then their
 * shadows, the sky and, with `blitMode`, a finished picture with the sea on top. `speed` goes the
 * other way, from the pass back to the wind of later frames.
 */
#include "zelk/rendering/skies/SunsetPass.h"

#include "engine/graphics/Graphics.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/lookups/CachedShaderKeyword.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/rendering/materials/SpecShaderManager.h"
#include "zelk/rendering/passes/CommandBufferExt.h"
#include "zelk/rendering/targets/RenderTextureSnapshotEx.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {

const Type<SunsetPass> SunsetPass::type{
    "Zelk::SunsetPass",
    SeededSky::type,
    {{"skyMat", &SunsetPass::skyMat},
     {"skyPostMat", &SunsetPass::skyPostMat},
     {"skyCloudMat", &SunsetPass::skyCloudMat},
     {"skyCloudShadowMat", &SunsetPass::skyCloudShadowMat},
     {"skyWaterMat", &SunsetPass::skyWaterMat},
     {"skyBlitMat", &SunsetPass::skyBlitMat},
     {"blitMode", &SunsetPass::blitMode},
     {"renderKind", &SunsetPass::renderKind},
     {"horizon", &SunsetPass::horizon, SwitchedBy{"renderKind", SunsetPass::HorizonSplit2D}},
     {"sunRatationAxis", &SunsetPass::sunRatationAxis},
     {"sunPosition", &SunsetPass::sunPosition},
     {"sunVelocity", &SunsetPass::sunVelocity},
     {"skyRandom", &SunsetPass::skyRandom, Limits{0, 1}},
     {"cloudKind", &SunsetPass::cloudKind},
     {"cloudAmount", &SunsetPass::cloudAmount, Limits{0, 1}},
     {"cloudRandom", &SunsetPass::cloudRandom, Limits{0, 1}},
     {"windSpeed", &SunsetPass::windSpeed},
     {"windRot", &SunsetPass::windRot},
     {"rings", &SunsetPass::rings}},
    {.needs = &Camera::type}};

SunsetPass::SunsetPass()
    : SeededSky("Zelk/SkyRandomSeed"), skyRandom(RandExt::NextFloat(Xor128::Instance())) {}

// The order of the draws is part of what a seed means: one more number taken in between would
// change the skies that known seeds give.
void SunsetPass::DrawByLot(Xor128& random) {
    skyRandom = RandExt::NextFloat(random);
    constexpr CloudKind kinds[] = {CloudKind::Radiatus, CloudKind::Radiatus, CloudKind::Circle,
                                   CloudKind::Circle,   CloudKind::Cumulus,  CloudKind::Cumulus};
    DrawWeather(random, kinds);
    rings = RandExt::NextFloat(random) < 0.8f;
}

// `speed` is 0 until the first Update, so the wind stands still before that. Later it is the
// drawing rate over 15: 1 at 15 draws a second, two thirds at 10.
void SunsetPass::Process(float deltaTime) {
    sunPosition += sunVelocity * deltaTime;
    windRot += windSpeed * deltaTime * speed;
}

// GetPasses calls this with height 0 for a camera that is large enough, which replaces a horizon
// set before. The result is 0 at the lower edge of the picture and 1 at the upper one, and lies
// beyond them when the horizon is out of sight.
void SunsetPass::SetWorldHorizon(float worldHorizon, const Camera& camera) {
    if (renderKind != HorizonSplit2D) return;
    Vector3 seen = camera.WorldToViewport({0, worldHorizon, 0});
    if (seen.z < camera.nearClip) {
        // The origin is not before the camera.
        const Transform& transform = *camera.GetTransform();
        Vector3 far = transform.Position() + transform.Forward() * camera.farClip;
        seen = camera.WorldToViewport({far.x, worldHorizon, far.z});
    }
    horizon = seen.y;
}

void SunsetPass::Apply(const Camera& camera) {
    static const LinearInterpColor colors = MakeColors({{-0.32f, {0, 0, 0.3f}},
                                                        {-0.26f, {0.4f, 0.05f, 0.1f}},
                                                        {-0.22f, {0.4f, 0.1f, 0.05f}},
                                                        {-0.18f, {0.4f, 0.1f, 0.05f}},
                                                        {0, {0.5f, 0.1f, 0.05f}},
                                                        {0.25f, {1, 0.2f, 0.1f}},
                                                        {0.5f, {1, 0.7f, 0.1f}},
                                                        {1, {1, 1, 1}}});
    static const PropertyId sunParamId("_SunParams"), sunColorId("_SunColor"), skyParamsId("_SkyParams"),
        skyRotation("_SkyRotation");
    static const CachedShaderKeyword night{"NIGHT"}, ringsKey{"ZELK_SKY_RINGS"};

    Vector3 axis = sunRatationAxis;
    // The cross product needs a second direction that is not parallel to the axis, or it would be
    // zero. The axis (1, 0.1, 0) gives (0.1, -1, 0), nearly straight down, which makes 0 degrees
    // midnight.
    Vector3 aside = AreClose(axis, Vector3::Forward()) ? Vector3::Up() : Vector3::Forward();
    Quaternion turn = Quaternion::AngleAxis(sunPosition, axis);
    Vector3 sun = turn * Normalized(Cross(axis, aside));
    // IsNight reads this, so it has to be set before the keyword below. With the default axis,
    // night ends about 84 degrees after midnight, where y passes -0.1.
    sunParam = {sun.x, sun.y, sun.z, 0};

    PropertyBlock& globals = Graphics::Globals();
    globals.SetVector(sunParamId, sunParam);
    globals.SetColor(sunColorId, colors.Evaluate(sun.y));
    globals.SetVector(skyRotation, {turn.x, turn.y, turn.z, turn.w});
    globals.SetVector(skyParamsId, {float(renderKind), horizon, 1, skyRandom});
    PublishClouds(camera.isOrthographic ? 0.02f * camera.orthographicSize : 0);
    night.Set(IsNight());
    ringsKey.Set(rings);
}

void SunsetPass::GetPasses(std::vector<RenderPassBase*>& passes) {
    if (!IsActiveAndEnabled()) return;
    const Camera& camera = GetSceneObject()->GetComponent<Camera>();
    if (IsShownBy(camera)) {
        SetWorldHorizon(0, camera);
        Apply(camera);
    }
    // Also for a camera that is too small: it gets the layers as they were last drawn.
    passes.push_back(&pass);
}

bool SunsetPass::IsShownBy(const Camera& camera) const {
    Rect area = camera.PixelRect();
    return area.width > 150 || area.height > 150;
}

void SunsetPass::Pass::Execute(PassContext& context) {
    static const PropertyId mainTex("_MainTex"), cameraToWorld("_Zelk_CameraToWorld"),
        worldToCamera("_Zelk_WorldToCamera");
    CommandBuffer& commands = context.commands;
    Matrix4x4 view = context.camera.View();
    // These come before Update, whose draws would otherwise find the matrices of the camera
    // before.
    commands.SetGlobalMatrix(cameraToWorld, view.Inverse());
    commands.SetGlobalMatrix(worldToCamera, view);
    if (parent.IsShownBy(context.camera)) Update(context.camera, commands);

    auto scope = CommandBufferExt::BeginSampleScope(commands, "P_Sky2DCopy");
    if (parent.blitMode) {
        commands.SetGlobalTexture(mainTex, finalRT);
        CommandBufferExt::DrawBlit(commands, parent.skyBlitMat.GetMaterial());
        // Things without a picture of their own would show this one.
        commands.SetGlobalTexture(mainTex, {});
    } else {
        // Needed in frames without a Draw too: the names are global, and another sky may have set
        // them since.
        SetLayers(commands);
        Ref<Material> material = parent.skyPostMat.GetMaterial();
        commands.Fill(material, PassOfHour(material));
    }
}

void SunsetPass::Pass::Update(const Camera& camera, CommandBuffer& commands) {
    float spec =
        SpecShaderManager::Instance()->GetSpec0to1Value(SpecShaderManager::LOW, SpecShaderManager::HIGH);
    // 0.5 at LOW and 1 at HIGH. For a game of 1280 x 720 the cloud layers are then 320 x 180 or
    // 640 x 360, while `skyRT` is 320 x 180 at both.
    float fineness = 0.5f + 0.5f * spec;
    Size2D size = ScreenResolutionManager::GameSize();
    bool isDue = false;
    if (parent.blitMode) {
        size = size * fineness;
        // With `|=` the right side runs even when a draw is due already, as `||` would not let it.
        // These calls have to run: they make targets, note the new state or move the timer on.
        isDue |= finalRT.Create({.width = size.width, .height = size.height, .colorSpace = ColorSpace::Srgb});
    }
    isDue |= skyRT.Create(size * 0.25f);
    if (parent.cloudKind != CloudKind::None) {
        isDue |= cloudRT.Create(size * 0.5f * fineness, RenderTextureUtil::RTF_RFixed());
        isDue |= cloudShadowRT.Create(size * fineness * 0.5f);
    }

    Vector3 position = camera.GetTransform()->Position();
    Quaternion rotation = camera.GetTransform()->Rotation();
    // Compared with the last pose that counted and not with the last frame, so a slow drift adds
    // up until it is noticed. The limit is a turn of about 0.16 degrees. The stored rotation
    // starts as zeros, so the first call passes it.
    if (!AreClose(position, prevCameraPos) || Dot(rotation, prevCameraRotation) <= 0.999999f) {
        prevCameraPos = position;
        prevCameraRotation = rotation;
        isDue = true;
    }
    // These have layers of their own.
    isDue |= std::exchange(drawnKind, parent.cloudKind) != parent.cloudKind;
    // Cloud shadows are not drawn at night. Without this, dawn would show old ones until the timer
    // is due.
    isDue |= std::exchange(drawnNight, parent.IsNight()) != parent.IsNight();
    float rate = spec > 0 ? 5 + 10 * spec : 0.2f;
    parent.speed = rate / 15;
    timing.SetFPS(rate);
    isDue |= timing.IsTimingAndNext(true);
    if (isDue) Draw(commands);
}

void SunsetPass::Pass::Draw(CommandBuffer& commands) {
    auto draw = [&](const char* name, const RenderTarget& target, MaterialOrShader& material) {
        auto scope = CommandBufferExt::BeginSampleScope(commands, name);
        Ref<Material> used = material.GetMaterial();
        CommandBufferExt::Blit(commands, target, used, PassOfHour(used));
        RenderTextureSnapshotEx::Snapshot(target, commands);
    };
    if (parent.cloudKind != CloudKind::None) {
        auto scope = CommandBufferExt::BeginSampleScope(commands, "P_Cloud");
        Clouds::Draw(commands, cloudRT, parent.skyCloudMat.GetMaterial());
        RenderTextureSnapshotEx::Snapshot(cloudRT, commands);
    }
    // Once is enough for the draws below, as the names stand for the targets, whatever is drawn
    // into them later.
    SetLayers(commands);
    if (parent.cloudKind != CloudKind::None && !parent.IsNight())
        draw("P_CloudShadow", cloudShadowRT, parent.skyCloudShadowMat);
    draw("P_Sky2D", skyRT, parent.skyMat);
    if (!parent.blitMode) return;
    draw("P_Sky2DPost", finalRT, parent.skyPostMat);
    // The sea goes over the finished sky and must follow it. Both use one sample name, so with a
    // sea each Draw appears twice under it.
    if (parent.renderKind == HorizonSplit2D) draw("P_Sky2DPost", finalRT, parent.skyWaterMat);
}

void SunsetPass::Pass::SetLayers(CommandBuffer& commands) const {
    static const PropertyId backgroundTex("_BGTex"), cloudTex("_CloudTex"), cloudShadowTex("_CloudShadowTex");
    commands.SetGlobalTexture(backgroundTex, skyRT);
    bool hasClouds = parent.cloudKind != CloudKind::None;
    // An empty id takes the picture of former clouds away from the shaders. The targets themselves
    // are kept until OnDestroy.
    commands.SetGlobalTexture(cloudTex, hasClouds ? cloudRT : TargetId());
    commands.SetGlobalTexture(cloudShadowTex, hasClouds && !parent.IsNight() ? cloudShadowRT : TargetId());
}

void SunsetPass::OnEnable() {
    // The plain sky would cover this one.
    Ref<Camera> camera = GetSceneObject()->TryGetComponent<Camera>();
    // Remembered so that OnDisable gives the skybox back just where it was taken; other clear
    // modes stay as they are.
    coversSky = camera->clearMode == ClearMode::Skybox;
    if (coversSky) camera->clearMode = ClearMode::Color;
}

void SunsetPass::OnDisable() {
    Ref<Camera> camera = GetSceneObject()->TryGetComponent<Camera>();
    if (coversSky && camera) camera->clearMode = ClearMode::Skybox;
}

void SunsetPass::OnDestroy() {
    for (RenderTarget* target : {&pass.skyRT, &pass.cloudRT, &pass.cloudShadowRT, &pass.finalRT})
        target->Release();
}

}  // namespace Zelk
