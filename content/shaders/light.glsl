// The light of the toy world. Whoever draws a camera sets these globals first; all colours but the fog's are amounts
// of light, not display values (see ToLinear).
//
//   _LightDirection     toward the sun or the moon, length 1
//   _LightColor         its light
//   _SkyLight, _EquatorLight, _GroundLight
//                       what comes from above, from the horizon and from below
//   _Reflection         what shiny things mirror, in the light from above; white where nobody sets one
//   _FogColor           display value: the horizon of the sky
//   _FogDensity         per metre, beyond the first 90
//   _ShadowMap          how high up things shade each place; outside of it the sun shines
//   _ShadowMatrix       from the world into texture coordinates and depth of that map, with the bias
//   _LampMap            light of the lamps from above (Zelk/Light/Lamp draws it)
//   _LampMapScale       texture widths per metre; the world's origin is in the middle
//   _LampStrength       0 by day
//   _GlassBright        windows: rgb shines from inside, a dims what they reflect
//   _EmissionStrength   1 by day, 3 at night
//
// The light is worked out for each vertex, in full sun and in shadow, and both are made display values there. A pixel
// only mixes the two by the shadow map.
uniform vec4 _LightDirection, _LightColor, _SkyLight, _EquatorLight, _GroundLight, _FogColor;
uniform float _FogDensity, _LampMapScale, _LampStrength, _EmissionStrength;
uniform vec4 _GlassBright;
uniform mat4 _ShadowMatrix;
uniform sampler2DShadow _ShadowMap;
uniform sampler2D _LampMap;
uniform samplerCube _Reflection;

vec3 ToLinear(vec3 display) { return display * (display * (display * 0.3053 + 0.6822) + 0.0125); }

// Also bends down what is brighter than the display.
vec3 ToDisplay(vec3 light) {
    light /= 1.0 + 0.55 * max(light - 0.6, 0.0);
    vec3 a = sqrt(light), b = sqrt(a), c = sqrt(b);
    return clamp(0.5851 * a + 0.7831 * b - 0.3683 * c, 0.0, 1.0);
}

#ifdef VERTEX

// Where on the map of the lamps a surface is, and how much of their light it takes: soft discs, which fade between 3.5
// and 8 metres above the ground.
vec3 LampPlace(vec3 at, vec3 normal, float openness) {
    float reach = 1.0 - smoothstep(3.5, 8.0, at.y);
    return vec3((at.xz + 1.3 * normal.xz) * _LampMapScale + 0.5,
                _LampStrength * reach * (0.55 + 0.45 * abs(normal.y)) * (0.5 + 0.5 * openness));
}

vec3 LampLight(vec3 at, vec3 normal, float openness) {
    if (_LampStrength <= 0.0) return vec3(0.0);
    vec3 place = LampPlace(at, normal, openness);
    return textureLod(_LampMap, place.xy, 0.0).rgb * place.z;
}

// Some rooms are brighter than others.
float RoomBrightness(vec3 at) {
    return 0.45 + 0.6 * fract(sin(dot(floor(at * 0.31), vec3(12.9, 78.2, 37.7))) * 43758.5);
}

float Fog(vec3 at, float range) {
    float haze = 1.0 - exp2(-_FogDensity * max(range - 90.0, 0.0));
    // The ground melts into the horizon; clouds do not.
    float edge = at.y < 20.0 ? smoothstep(110.0, 420.0, length(at.xz)) : 0.0;
    return max(haze, edge);
}

// `paint` is a display value with the share of open sky in alpha; `surface` has window, half the glow, and gloss.
// `lamps` is their light there. `dark` is what a pixel shows in shadow, `lit` what full sun adds, `shadowAt` where to
// ask the shadow map.
void Light(vec3 at, vec3 normal, vec4 paint, vec3 surface, vec3 lamps, out vec3 dark, out vec3 lit, out vec3 shadowAt) {
    vec3 toEye = CameraPosition - at;
    float range = length(toEye);
    toEye /= max(range, 0.001);
    vec3 sun = _LightColor.rgb, albedo = ToLinear(paint.rgb);
    float window = surface.x, glow = 2.0 * surface.y, gloss = surface.z, openness = paint.a;
    float facing = max(dot(normal, _LightDirection.xyz), 0.0);

    vec3 ambient = mix(_EquatorLight.rgb, normal.y > 0.0 ? _SkyLight.rgb : _GroundLight.rgb, abs(normal.y));
    vec3 shade = albedo * (ambient * openness + lamps);
    vec3 shine = albedo * sun * min(1.25 * facing, 1.0);

    // The sheen of painted toys: a soft reflection and a broad highlight.
    float rim = 1.0 - max(dot(normal, toEye), 0.0);
    rim *= rim;
    vec3 mirrored = _SkyLight.rgb * textureLod(_Reflection, reflect(-toEye, normal), 0.0).rgb;
    shade += gloss * (0.03 + 0.22 * rim * rim) * openness * mirrored;
    float highlight = max(dot(normal, normalize(toEye + _LightDirection.xyz)), 0.0);
    shine += gloss * 0.3 * pow(highlight, 32.0) * sun;

    // Dark glass by day, warm rooms at night.
    vec3 inside = _GlassBright.rgb / (_GlassBright.rgb + 0.3) * vec3(2.3, 1.22, 0.36) * RoomBrightness(at);
    shade = mix(shade, shade * _GlassBright.a + inside, window);
    shine *= mix(1.0, _GlassBright.a, window);
    shade += albedo * glow * (1.3 * _EmissionStrength - 0.9);

    float fog = Fog(at, range);
    vec3 inShade = ToDisplay(shade);
    dark = mix(inShade, _FogColor.rgb, fog);
    lit = (ToDisplay(shade + shine) - inShade) * (1.0 - fog);
    // A little outside the surface, most where the light only grazes it.
    shadowAt = (_ShadowMatrix * vec4(at + normal * (0.1 + 0.2 * (1.0 - facing)), 1.0)).xyz;
}

void Light(vec3 at, vec3 normal, vec4 paint, vec3 surface, out vec3 dark, out vec3 lit, out vec3 shadowAt) {
    Light(at, normal, paint, surface, LampLight(at, normal, paint.a), dark, lit, shadowAt);
}

#else

// 1 in the sun, 0 in shadow: the mean over three by three texels, which touch four by four. With a peak in the middle,
// the steps between texels would show more. Each gather compares two by two, from the upper left one against the clock.
float Sunlight(vec3 shadowAt) {
    vec2 size = vec2(textureSize(_ShadowMap, 0));
    vec2 place = shadowAt.xy * size + 0.5, corner = floor(place), share = place - corner;
    vec2 from = (corner - 1.0) / size, to = (corner + 1.0) / size;
    vec4 lowLeft = textureGather(_ShadowMap, from, shadowAt.z);
    vec4 lowRight = textureGather(_ShadowMap, vec2(to.x, from.y), shadowAt.z);
    vec4 highLeft = textureGather(_ShadowMap, vec2(from.x, to.y), shadowAt.z);
    vec4 highRight = textureGather(_ShadowMap, to, shadowAt.z);
    vec4 across = vec4(1.0 - share.x, 1.0, 1.0, share.x);
    vec4 up = vec4(1.0 - share.y, 1.0, 1.0, share.y);
    vec4 rows = vec4(dot(across, vec4(lowLeft.wz, lowRight.wz)), dot(across, vec4(lowLeft.xy, lowRight.xy)),
                     dot(across, vec4(highLeft.wz, highRight.wz)), dot(across, vec4(highLeft.xy, highRight.xy)));
    return dot(rows, up) / 9.0;
}

#endif
