/*
 * Moves a sun over a flat sky and turns its height into what shaders need: its colour, the share
 * of night and the share of sunset. DrawByLot sets the start, Process moves the sun, and
 * PublishSun writes the globals and keeps sunParam, from which IsNight and its siblings answer.
 * These therefore lag behind the sun until the next PublishSun.
 */
#include "zelk/rendering/skies/FlatSky.h"

#include "engine/graphics/Graphics.h"
#include "engine/rendering/Camera.h"
#include "zelk/core/lookups/CachedShaderKeyword.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/numbers/UtilFun.h"
#include "zelk/rendering/materials/ShaderParams.h"
#include "zelk/save_data/records/SingleValueSaveData.h"

namespace Zelk {

const Type<FlatSky> FlatSky::type{"Zelk::FlatSky",
                                  SeededSky::type,
                                  {{"horizon", &FlatSky::horizon},
                                   {"sunsetHeightFactor", &FlatSky::sunsetHeightFactor},
                                   {"skyScaleFactor", &FlatSky::skyScaleFactor}}};

FlatSky::FlatSky(const char* seedKey)
    : SeededSky(seedKey), skyRandom(RandExt::NextFloat(Xor128::Instance())) {}

void FlatSky::DrawByLot(Xor128& random) {
    skyRandom = RandExt::NextFloat(random);
    sunPosition.y = RandExt::Range(random, -1.f, 4.f);
    float speed = RandExt::Range(random, 0.f, 0.025f);
    // What stands in the sky sets.
    sunVelocity = {0.2f * speed, sunPosition.y > 0 ? -speed : speed};
    bool isRight = RandExt::NextFloat(random) < 0.5f;
    // The sun stands at least 1 away from the middle, on either side.
    float aside = RandExt::Range(random, 1.f, 3.f);
    sunPosition.x = isRight ? aside : -aside;
    sunsetHeightFactor = RandExt::Range(random, 0.5f, 1.f);
}

void FlatSky::Process(float deltaTime) {
    // Far above or below the horizon the sun stops for good, unless it is placed anew.
    if (std::abs(sunPosition.y) >= 8) return;
    float before = std::exchange(sunPosition.y, sunPosition.y + sunVelocity.y * deltaTime);
    // Needs the height before and after the step, so that a sunset counts once, in the step that
    // crosses 0. A step of 0 seconds never counts.
    if (before > 0 && sunPosition.y <= 0)
        AfterSunsetCountSaveData::Instance()->SetValue(AfterSunsetCountSaveData::Value() + 1);
    // The sign turns with the direction, so a rising sun climbs the same slant that a setting one
    // goes down.
    sunPosition.x += sunVelocity.x * (sunVelocity.y < 0 ? deltaTime : -deltaTime);
}

void FlatSky::SetWorldHorizon(float worldHorizon, const Camera& camera) {
    horizon = camera.WorldToViewport({0, worldHorizon, 0}).y;
}

Vector2 FlatSky::ConvertScreenAspect(float u, float v) {
    Vector4 aspect = ShaderParams::CalcAspect();
    bool isPortrait = aspect.z > 0;
    return {isPortrait ? u : u * aspect.x, isPortrait ? v * aspect.y : v};
}

Vector2 FlatSky::ConvertScreenOriginCoordinate(float u, float v, float ox, float oy) {
    // Doubled because the origin is usually the middle: half of the shorter side becomes 1.
    return ConvertScreenAspect(u - ox, v - oy) * 2;
}

Vector2 FlatSky::ConvertSkyScreenAspect(float u, float v) const {
    return ConvertScreenOriginCoordinate(u, v, 0.5f, horizon) * SkyScale();
}

void FlatSky::PublishSun(const LinearInterpColor& colors) {
    static const PropertyId sunParamId("_SunParams"), sunColorId("_SunColor"), skyParamsId("_SkyParams");
    static const CachedShaderKeyword night{"NIGHT"};

    float height = sunsetHeightFactor * sunPosition.y;
    // Night begins at a height of -0.15 and is full at -0.3.
    float nightShare = 1 - UtilFun::Smoothstep(-0.3f, -0.15f, height);
    // A height of 1 gives 0.5, and the horizon gives 1; below that, night takes the sunset away
    // again.
    float sunset = (1 - Clamp01(height / 2)) * (1 - nightShare);
    sunParam = {sunPosition.x, sunPosition.y, nightShare, sunset};

    PropertyBlock& globals = Graphics::Globals();
    globals.SetVector(sunParamId, sunParam);
    globals.SetColor(sunColorId, colors.Evaluate(height));
    globals.SetVector(skyParamsId, {horizon, sunsetHeightFactor, SkyScale(), skyRandom});
    // Waits for the full night, while IsNight is already true above 0.95.
    night.Set(nightShare >= 1);
}

}  // namespace Zelk
