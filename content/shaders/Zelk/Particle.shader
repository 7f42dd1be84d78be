# Small pictures that face the eye: smoke, sparkles, leaves. The four corners of each stand in its middle, and the shader
# moves them apart.
shader   Zelk/Particle
include  light.glsl
texture  _MainTex = white
colour   _Color
keyword  PUFF                # A ball of cotton in the light of the scene.
keyword  SPARKLE             # A star with four rays.
number   _Glow = 0           # 0 covers what is behind, 1 adds its light to it.
queue    transparent

cull     off
depth    less-equal
blend    premultiplied
vertex
out vec4 colour;
out vec2 uv;
out vec2 ball;
out vec3 sunward;
out vec3 sun, shade;
void main() {
    vec4 at = ObjectToWorld * vec4(Position, 1.0);
    vec4 seen = View * at;
    seen.xy += Uv0.xy;
    gl_Position = Projection * seen;
    uv = Uv1.xy;
    colour = Colour * _Color;
    ball = Uv0.xy / max(length(Uv0.xy), 1e-6) * 1.41421;
    if (PUFF) {
        sunward = mat3(View) * _LightDirection.xyz;
        shade = 0.5 * (_SkyLight.rgb + _EquatorLight.rgb) + LampLight(at.xyz, vec3(0.0, 1.0, 0.0), 1.0);
        sun = _LightColor.rgb;
    }
}
fragment
in vec4 colour;
in vec2 uv;
in vec2 ball;
in vec3 sunward;
in vec3 sun, shade;
out vec4 result;
void main() {
    result = texture(_MainTex, uv) * colour;
    if (PUFF) {
        // The rim is a little uneven, another way for each side.
        vec2 place = uv * 2.0 - 1.0;
        float angle = atan(place.y, place.x), radius = length(place);
        radius *= 1.0 + 0.07 * sin(3.0 * angle) + 0.05 * sin(5.0 * angle + 1.7);
        vec3 normal = vec3(ball, -sqrt(max(1.0 - dot(ball, ball), 0.0)));
        float facing = 0.5 + 0.5 * dot(normal, sunward);
        result.rgb = ToDisplay(ToLinear(result.rgb) * (shade + sun * facing * facing));
        result.a *= 1.0 - smoothstep(0.8, 0.92, radius);
    }
    if (SPARKLE) {
        vec2 place = abs(uv * 2.0 - 1.0);
        float near = max(1.0 - length(place), 0.0);
        float rays = near * near * 0.05 / (min(place.x, place.y) * (1.0 + 6.0 * length(place)) + 0.05);
        result.a *= min(near * near * near * near + rays, 1.0);
    }
    result.rgb *= result.a;
    result.a *= 1.0 - _Glow;
}
