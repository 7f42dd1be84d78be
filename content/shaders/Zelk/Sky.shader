# The sky behind everything. Fills what nothing has covered, so draw it after the opaque objects.
shader   Zelk/Sky
colour   _SkyTop      = #58AEE4
colour   _SkyHorizon  = #D9EAEC
colour   _SkyGround   = #D9EAEC
colour   _SunGlow     = #1A140A    # Added around the sun.
number   _Stars       = 0          # How bright they are.
queue    background

depth    less-equal
fragment
uniform vec4 _LightDirection;

// The sky is cut into small cells, and some of them have a star near their middle. None shines through the haze.
float StarAt(vec3 direction) {
    vec3 place = direction * 62.0, cell = floor(place);
    vec3 chance = fract(sin(vec3(dot(cell, vec3(12.9, 78.2, 37.7)), dot(cell, vec3(26.6, 9.1, 83.5)),
                                 dot(cell, vec3(61.3, 43.7, 17.9)))) * 43758.5);
    if (chance.x < 0.96) return 0.0;
    float far = length(place - cell - 0.35 - 0.3 * chance) / (0.12 + 0.14 * chance.y);
    return max(1.0 - far * far, 0.0) * (0.35 + 0.65 * chance.z) * smoothstep(0.03, 0.25, direction.y);
}

void main() {
    vec3 view = vec3((uv * 2.0 - 1.0 - Projection[2].xy) / vec2(Projection[0].x, Projection[1].y), 1.0);
    vec3 direction = normalize(view * mat3(View));
    float up = direction.y;
    vec3 colour = up > 0.0 ? mix(_SkyHorizon.rgb, _SkyTop.rgb, 1.0 - exp2(-4.5 * up))
                           : mix(_SkyHorizon.rgb, _SkyGround.rgb, 1.0 - exp2(9.0 * up));
    float near = max(dot(direction, _LightDirection.xyz), 0.0);
    colour += _SunGlow.rgb * (pow(near, 4.0) + pow(near, 32.0)) * 0.5;
    if (_Stars > 0.0) colour += _Stars * StarAt(direction) * vec3(1.0, 0.96, 0.84);
    // Less than one step of the display, so that the gradient shows no bands.
    colour += (fract(sin(dot(gl_FragCoord.xy, vec2(12.9898, 78.233))) * 43758.5453) - 0.5) / 255.0;
    result = vec4(colour, 1.0);
}
