# Clear glass: domes, bottles, shop windows that one looks through. Tinted a little, and shiny at the rim.
shader   Zelk/Glass
colour   _Color   = #D8EEF024    # Alpha is how much it covers where one looks straight through.
queue    transparent
include  light.glsl

depth    less
blend    premultiplied
vertex
out vec3 normal, toEye;
out float fog;
void main() {
    vec4 at = ObjectToWorld * vec4(Position, 1.0);
    normal = WorldNormal();
    toEye = CameraPosition - at.xyz;
    fog = Fog(at.xyz, length(toEye));
    gl_Position = ViewProjection * at;
}
fragment
uniform vec4 _SkyTop, _SkyHorizon;
in vec3 normal, toEye;
in float fog;
out vec4 result;
void main() {
    vec3 surface = normalize(normal), eye = normalize(toEye);
    float rim = 1.0 - max(dot(surface, eye), 0.0);
    float mirror = 0.07 + 0.8 * rim * rim;
    vec3 way = reflect(-eye, surface);
    // The sky above, the dim ground below.
    vec3 mirrored = mix(_SkyHorizon.rgb, _SkyTop.rgb, clamp(2.0 * way.y, 0.0, 1.0)) * smoothstep(-0.6, 0.1, way.y);
    result.rgb = mirrored * texture(_Reflection, way).rgb * mirror;
    result.rgb += _Color.rgb * ToDisplay(_SkyLight.rgb) * _Color.a;
    // The sun, and how its light spreads in the glass.
    float highlight = max(dot(surface, normalize(eye + _LightDirection.xyz)), 0.0);
    result.rgb += min(_LightColor.rgb, 1.0) * (pow(highlight, 500.0) + 0.12 * pow(highlight, 30.0));
    result.a = _Color.a + mirror;
    result *= 1.0 - fog;
}
