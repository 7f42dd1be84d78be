# The sky behind everything. Fills what nothing has covered, so draw it after the opaque objects.
shader   Zelk/Sky
colour   _SkyTop      = #58AEE4
colour   _SkyHorizon  = #D9EAEC
colour   _SkyGround   = #D9EAEC
colour   _SunGlow     = #1A140A    # Added around the sun.
queue    background

depth    less-equal
fragment
uniform vec4 _LightDirection;
void main() {
    vec3 view = vec3((uv * 2.0 - 1.0 - Projection[2].xy) / vec2(Projection[0].x, Projection[1].y), 1.0);
    vec3 direction = normalize(view * mat3(View));
    float up = direction.y;
    vec3 colour = up > 0.0 ? mix(_SkyHorizon.rgb, _SkyTop.rgb, 1.0 - exp2(-4.5 * up))
                           : mix(_SkyHorizon.rgb, _SkyGround.rgb, 1.0 - exp2(9.0 * up));
    float near = max(dot(direction, _LightDirection.xyz), 0.0);
    colour += _SunGlow.rgb * (pow(near, 4.0) + pow(near, 32.0)) * 0.5;
    // Less than one step of the display, so that the gradient shows no bands.
    colour += (fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453) - 0.5) / 255.0;
    result = vec4(colour, 1.0);
}
