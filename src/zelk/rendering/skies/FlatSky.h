#pragma once

#include "zelk/rendering/Fwd.h"
#include "zelk/rendering/skies/SeededSky.h"

namespace Zelk {

/// A sky as seen by an orthographic camera, with a sun that slowly rises or sets. Sky2DPass paints one, and
/// Sun has nothing but its light.
///
/// Places in the sky are measured from the middle of the horizon, up and to the right. Two times SkyScale are
/// the height of the screen, or its width where that is less. Times `sunsetHeightFactor`, a sun at 2 and
/// above is a day, between 1 and 0 a sunset, and below -0.3 a night.
///
/// All shaders know the sky of the camera that was drawn last:
///   _SunParams        the sun's place; 1 at night; 1 at sunset
///   _SunColor
///   _SkyParams        the horizon, `sunsetHeightFactor`, the scale and a number of this sky's own
///   NIGHT             stars may shine
class FlatSky : public SeededSky {
public:
    static const Type<FlatSky> type;

    /// Moves the sun. When it sinks below the horizon, the player has seen one sunset more.
    void Process(float deltaTime) override;

    // Exactly one of them is true, of what shaders were told last.
    bool IsNight() const { return sunParam.z > 0.95f; }
    bool IsSunset() const { return !IsNight() && sunParam.w > 0.5f; }
    bool IsDaytime() const { return !IsNight() && !IsSunset(); }

    /// The horizon is where the camera sees that height.
    void SetWorldHorizon(float worldHorizon, const Camera& camera);
    /// Puts the sun at a share of the screen.
    void SetWorldSunPos(float u, float v) { sunPosition = ConvertSkyScreenAspect(u, v); }

    /// Shares of the screen in lengths that are equal in both directions: 1 is the shorter side.
    static Vector2 ConvertScreenAspect(float u, float v);
    /// The same from a place on the screen, in halves of the shorter side.
    static Vector2 ConvertScreenOriginCoordinate(float u, float v, float ox, float oy);
    /// The place in the sky at a share of the screen.
    Vector2 ConvertSkyScreenAspect(float u, float v) const;
    virtual float SkyScale() const { return skyScaleFactor; }

    // Saved. Sun calls the first two `position` and `velocity`, and the last one `randomValue`.
    Vector2 sunPosition{0, 1};
    /// A second.
    Vector2 sunVelocity{0, 1};
    /// Of the horizon, as a share of the screen's height.
    float horizon = 0;
    /// Shows the colours of a lower sun, or of a higher one.
    float sunsetHeightFactor = 1;
    float skyScaleFactor = 2.5f;
    float skyRandom;

protected:
    explicit FlatSky(const char* seedKey);
    void DrawByLot(Xor128& random) override;
    /// Tells the shaders.
    void PublishSun(const LinearInterpColor& colors);

private:
    Vector4 sunParam;
};

}  // namespace Zelk
