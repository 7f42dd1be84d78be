#pragma once

#include "engine/math/Quaternion.h"
#include "zelk/app/time/FramerateTimingWatch.h"
#include "zelk/rendering/materials/MaterialOrShader.h"
#include "zelk/rendering/passes/IPass.h"
#include "zelk/rendering/skies/Clouds.h"
#include "zelk/rendering/skies/SeededSky.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// The sky all around a camera, on whose object it sits. The sun goes round a tilted axis and brings day,
/// sunset and night; the stars turn with it.
///
/// What is costly is drawn 10 to 15 times a second, or every 5 seconds on slow devices, and whenever the
/// camera moves. With `blitMode` that is the whole sky, a little less finely, and all other frames copy it.
///
/// All shaders know the sky of the camera that was drawn last:
///   _SunParams        toward the sun
///   _SkyRotation      how far the stars have turned, a quaternion
///   _SunColor
///   _SkyParams        the kind of sky, the horizon, 1, and a number of this sky's own
///   _Zelk_CameraToWorld, _Zelk_WorldToCamera
///                     of a camera that looks along +z
///   NIGHT             stars may shine
class SunsetPass final : public SeededSky, public Clouds::Weather, public IPass {
public:
    static const Type<SunsetPass> type;
    using CloudKind = Clouds::Kind;
    enum RenderKind {
        _3D,
        /// A sea below the horizon, which is a line across the picture. The sea needs `blitMode`.
        HorizonSplit2D
    };
    SunsetPass();

    void Process(float deltaTime) override;
    /// Tells the shaders of the sky that this camera sees.
    void Apply(const Camera& camera);
    void GetPasses(std::vector<RenderPassBase*>& passes) override;

    bool IsNight() const { return sunParam.y < -0.1f; }
    /// The horizon is where the camera sees that height at the world's origin, or far ahead when that is not
    /// before it. Only for a sky with a sea.
    void SetWorldHorizon(float worldHorizon, const Camera& camera);

    // Saved.
    MaterialOrShader skyMat{"Zelk/Skybox/Sunset/First"};
    MaterialOrShader skyPostMat{"Zelk/Skybox/Sunset/Second"};
    MaterialOrShader skyCloudMat{"Zelk/Skybox/Sunset/Cloud"};
    MaterialOrShader skyCloudShadowMat{"Zelk/Skybox/Sunset/CloudShadow"};
    MaterialOrShader skyWaterMat{"Zelk/Skybox/Sunset/InWater"};
    MaterialOrShader skyBlitMat{"Zelk/Skybox/Sunset/Blit"};
    bool blitMode = false;
    RenderKind renderKind = _3D;
    /// As a share of the picture's height.
    float horizon = 0;
    Vector3 sunRatationAxis{1, 0.1f, 0};
    /// In degrees. With the axis above, 0 is midnight, 90 sunrise behind a camera that looks along +z, 180
    /// noon and 270 sunset before it.
    float sunPosition = 0;
    /// A second.
    float sunVelocity = 0.1f;
    float skyRandom;
    /// Rings of light around the sun.
    bool rings = false;

private:
    struct Pass final : RenderPassBase {
        explicit Pass(SunsetPass& parent) : RenderPassBase(PassEvent::BeforeSkybox), parent(parent) {}
        void Execute(PassContext& context) override;
        /// Draws what has to be drawn anew.
        void Update(const Camera& camera, CommandBuffer& commands);
        void Draw(CommandBuffer& commands);
        void SetLayers(CommandBuffer& commands) const;

        SunsetPass& parent;
        RenderTarget skyRT{"_BGTex2"};
        RenderTarget cloudRT{"_CloudTex2"};
        RenderTarget cloudShadowRT{"_CloudTex3"};
        RenderTarget finalRT{"_SunsetSkyTex"};
        FramerateTimingWatch timing{30};
        Vector3 prevCameraPos;
        Quaternion prevCameraRotation{0, 0, 0, 0};
        CloudKind drawnKind = CloudKind::None;
        bool drawnNight = false;
    };

    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;
    void DrawByLot(Xor128& random) override;
    bool IsShownBy(const Camera& camera) const;

    // This run only.
    Vector4 sunParam;
    /// The wind is slower where the clouds are drawn less often.
    float speed = 0;
    /// The camera showed the plain sky before.
    bool coversSky = false;
    Pass pass{*this};
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::SunsetPass::RenderKind>
    Engine::enumerationNames<Zelk::SunsetPass::RenderKind>{
        {{"_3D", Zelk::SunsetPass::_3D}, {"HorizonSplit2D", Zelk::SunsetPass::HorizonSplit2D}}};
