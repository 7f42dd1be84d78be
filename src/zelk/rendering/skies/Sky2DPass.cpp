/*
 * Paints a sky into a picture of its own and copies that to the camera in every frame. Execute
 * first tells the shaders about sun, wind and horizon, then decides whether the picture has to be
 * drawn again: when the camera moves up or down, when a target is new, or when the watch says so.
 * Draw goes from clouds to a small sky to the finished picture. The cloud and final targets
 * outlive the frame, which is what makes the copying possible.
 */
#include "zelk/rendering/skies/Sky2DPass.h"

#include "engine/rendering/Camera.h"
#include "zelk/core/lookups/CachedShaderKeyword.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/rendering/materials/ShaderParams.h"
#include "zelk/rendering/materials/SpecShaderManager.h"
#include "zelk/rendering/passes/CommandBufferExt.h"
#include "zelk/rendering/targets/RenderTextureSnapshotEx.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {

const Type<Sky2DPass> Sky2DPass::type{"Zelk::Sky2DPass",
                                      FlatSky::type,
                                      {{"sky2DMat", &Sky2DPass::sky2DMat},
                                       {"sky2DPostMat", &Sky2DPass::sky2DPostMat},
                                       {"sky2DCloudMat", &Sky2DPass::sky2DCloudMat},
                                       {"sunPosition", &Sky2DPass::sunPosition},
                                       {"sunVelocity", &Sky2DPass::sunVelocity},
                                       {"skyRandom", &Sky2DPass::skyRandom, Limits{0, 1}},
                                       {"cloudKind", &Sky2DPass::cloudKind},
                                       {"cloudAmount", &Sky2DPass::cloudAmount, Limits{0, 1}},
                                       {"cloudRandom", &Sky2DPass::cloudRandom, Limits{0, 1}},
                                       {"windSpeed", &Sky2DPass::windSpeed},
                                       {"windRot", &Sky2DPass::windRot},
                                       {"circleLine", &Sky2DPass::circleLine}}};

// The key under which a sky of kind GLOBAL_PARAMETER looks for its seed.
Sky2DPass::Sky2DPass() : FlatSky("Zelk/SkyRandomSeed") {}

void Sky2DPass::DrawByLot(Xor128& random) {
    // Has to come first: the draws share one generator, so another order would give other skies
    // for the same seeds.
    FlatSky::DrawByLot(random);
    // Repeats serve as weights: with an even choice, towers come once in seven and the others
    // twice each. None and Test are never drawn.
    constexpr CloudKind kinds[] = {CloudKind::Radiatus,    CloudKind::Radiatus, CloudKind::Circle,
                                   CloudKind::Circle,      CloudKind::Cumulus,  CloudKind::Cumulus,
                                   CloudKind::Cumulonibmus};
    DrawWeather(random, kinds);
    circleLine = RandExt::NextFloat(random) < 0.8f;
}

void Sky2DPass::Process(float deltaTime) {
    FlatSky::Process(deltaTime);
    // May grow without end, as only its sine and cosine are used.
    windRot += windSpeed * deltaTime;
}

float Sky2DPass::SkyScale() const {
    Vector4 aspect = ShaderParams::CalcAspect();
    return skyScaleFactor * std::min(aspect.x, aspect.y);
}

void Sky2DPass::Apply(const Camera& camera) {
    // Keyed by the sun's height times sunsetHeightFactor. A height of 1 lies midway between 0.5
    // and 1.5 and so gets a green of 0.35.
    static const LinearInterpColor colors = MakeColors({{-0.32f, {0, 0, 0.3f}},
                                                        {-0.26f, {0.4f, 0.05f, 0.1f}},
                                                        {-0.22f, {0.4f, 0.1f, 0.05f}},
                                                        {-0.18f, {0.4f, 0.1f, 0}},
                                                        {0, {0.5f, 0.1f, 0}},
                                                        {0.5f, {1, 0.1f, 0}},
                                                        {1.5f, {1, 0.6f, 0}},
                                                        {2, {1, 1, 1}}});
    static const CachedShaderKeyword rings{"ZELK_SKY_RINGS"};
    PublishSun(colors);
    // A larger view shifts the clouds further: a size of 5 gives -0.1.
    PublishClouds(-0.02f * camera.orthographicSize);
    rings.Set(circleLine);
}

void Sky2DPass::Pass::Execute(PassContext& context) {
    // The horizon lies at world height 0. It has to be known before Apply, which publishes it.
    parent.SetWorldHorizon(0, context.camera);
    // Also in frames that only copy, since the globals may still hold the sky of another camera.
    parent.Apply(context.camera);

    Size2D size = ScreenResolutionManager::GameSize();
    float cameraY = context.camera.GetTransform()->Position().y;
    // Measured from the last height that counted as a move, so a slow drift adds up: at 0.0004 a
    // frame, the third frame counts.
    bool isMoving = std::abs(cameraY - prevCameraY) >= 0.001f;
    if (isMoving) {
        // A moving camera needs a new picture in every frame, so that one is drawn at half the
        // size. Once it rests, the full size returns and the target is made anew.
        size = size * 0.5f;
        prevCameraY = cameraY;
    }
    float spec =
        SpecShaderManager::Instance()->GetSpec0to1Value(SpecShaderManager::LOW, SpecShaderManager::HIGH);
    bool isNew = finalRT.Create({.width = size.width,
                                 .height = size.height,
                                 .format = context.target.format,
                                 .colorSpace = context.target.colorSpace});
    // The clouds get from half the size on the weakest device to the full size on the strongest.
    // Without a short circuit, both targets are created in any case.
    isNew |= cloudRT.Create(size * (0.5f + 0.5f * spec), RenderTextureUtil::RTF_RFixed());
    timing.SetFPS(5 + 10 * spec);
    // Asked outside the condition below, so that the watch goes on even in frames that are drawn
    // for another reason.
    bool isTiming = timing.IsTimingAndNext(false);
    if (isMoving || isNew || isTiming) Draw(context.commands);

    auto scope = CommandBufferExt::BeginSampleScope(context.commands, "P_Sky2DCopy");
    context.commands.Blit(finalRT, context.color);
}

void Sky2DPass::Pass::Draw(CommandBuffer& commands) {
    static const PropertyId cloudTex("_CloudTex"), backgroundTex("_BGTex");
    {
        auto scope = CommandBufferExt::BeginSampleScope(commands, "P_Cloud");
        Clouds::Draw(commands, cloudRT, parent.sky2DCloudMat.GetMaterial());
        RenderTextureSnapshotEx::Snapshot(cloudRT, commands);
    }
    // With None, Clouds::Draw leaves cloudRT as it was, so the sky must not be given the old
    // clouds.
    TargetId clouds = parent.cloudKind == CloudKind::None ? TargetId() : cloudRT;
    // A quarter of the final picture: 1920 by 1080 gives 480 by 270, and 240 by 135 while the
    // camera moves.
    Size2D skySize = finalRT.Size() * 0.25f;
    skyRT.GetTemporaryRT(commands, {.width = skySize.width, .height = skySize.height});
    {
        auto scope = CommandBufferExt::BeginSampleScope(commands, "P_Sky2D");
        commands.SetGlobalTexture(cloudTex, clouds);
        CommandBufferExt::Blit(commands, skyRT, parent.sky2DMat.GetMaterial());
    }
    {
        auto scope = CommandBufferExt::BeginSampleScope(commands, "P_Sky2DPost");
        commands.SetGlobalTexture(backgroundTex, skyRT);
        Ref<Material> material = parent.sky2DPostMat.GetMaterial();
        // Brings the small sky up to the size of finalRT, with the second pass at night if there
        // is one.
        CommandBufferExt::Blit(commands, finalRT, material, PassOfHour(material));
    }
    skyRT.ReleaseTemporaryRT(commands);
}

void Sky2DPass::OnDestroy() {
    // skyRT is missing here because Draw gives it back within the same commands.
    pass.cloudRT.Release();
    pass.finalRT.Release();
}

}  // namespace Zelk
