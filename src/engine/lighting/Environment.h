#pragma once

#include "engine/graphics/Cubemap.h"
#include "engine/lighting/Fwd.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace Engine {

/// What lights the toy world: the sun or the moon, three colours of light for whatever lies in shade, the
/// sky, haze, and how strongly lamps and windows shine. What it is by itself is a plain sunny day.
struct EnvironmentSettings {
    /// In degrees: from +z toward +x, and above the horizon.
    float sunAzimuth = 228;
    float sunHeight = 44;
    Color sunColor = Color::Hex(0xFFF1D8);
    float sunStrength = 1.55f;

    // The light in the shade: from above, from the side and from below.
    Color ambientSky = Color::Hex(0xA9C4E0);
    Color ambientEquator = Color::Hex(0xB4A893);
    Color ambientGround = Color::Hex(0x837151);
    /// What shiny things show of their surroundings, in the ambient light of the sky. Null means plain white.
    Ref<Cubemap> reflection = {};

    Color skyTop = Color::Hex(0x58AEE4);
    /// Also the colour of the haze.
    Color skyHorizon = Color::Hex(0xD9EAEC);
    /// Added around the sun.
    Color sunGlow = Color::Hex(0x1A140A);
    /// How bright the stars are, from 0 to 1.
    float stars = 0;
    /// For each metre beyond the first 90.
    float haze = 0.0012f;

    /// 0 by day.
    float lampStrength = 0;
    /// How brightly things shine that shine by themselves. Shaders read it as `_EmissionStrength`.
    float emissionStrength = 1;
    /// Windows: what shines from inside, and in alpha how much they still reflect. Read as `_GlassBright`.
    Color glassBright = {0, 0, 0, 1};

    /// How much of the ground around the origin has shadows and lamplight, in metres along x and z.
    Vector2 area{184, 100};

    bool operator==(const EnvironmentSettings&) const = default;
};

/// Brings the light of its scene. Its settings may be written directly and count from the next picture on.
class Environment final : public Component, public EnvironmentSettings {
public:
    static const Type<Environment> type;

    /// The one in use: that of the active scene, or else the one that was enabled last. Null when there is
    /// none.
    static Ref<Environment> Main();
    /// Its settings. Without one it is a plain day, whose changes last until there is an environment.
    static EnvironmentSettings& Current();

    const EnvironmentSettings& Settings() const { return *this; }
    void SetSettings(const EnvironmentSettings& settings) {
        static_cast<EnvironmentSettings&>(*this) = settings;
    }

private:
    void OnEnable() override;
    void OnDisable() override;
};

/// Toward the sun.
Vector3 SunDirection(const EnvironmentSettings& settings);

}  // namespace Engine
