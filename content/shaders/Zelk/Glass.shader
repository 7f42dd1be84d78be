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
in vec3 normal, toEye;
in float fog;
out vec4 result;
void main() {
    vec3 surface = normalize(normal), eye = normalize(toEye);
    float rim = 1.0 - max(dot(surface, eye), 0.0);
    float mirror = 0.04 + 0.6 * rim * rim * rim;
    vec3 light = _SkyLight.rgb * texture(_Reflection, reflect(-eye, surface)).rgb * mirror;
    float highlight = max(dot(surface, normalize(eye + _LightDirection.xyz)), 0.0);
    light += _LightColor.rgb * (pow(highlight, 400.0) + 0.06 * pow(highlight, 24.0));
    vec3 tint = ToDisplay(ToLinear(_Color.rgb) * (_SkyLight.rgb + 0.3 * _LightColor.rgb)) * _Color.a;
    result = vec4(tint + ToDisplay(light) * (1.0 - _Color.a), min(_Color.a + 0.7 * mirror, 1.0)) * (1.0 - fog);
}
