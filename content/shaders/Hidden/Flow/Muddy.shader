# A liquid carries mud along, which is lit from above on the left. The second pass makes the first mud.
shader   Hidden/Flow/Muddy
texture  _FlowTex = clear
texture  _MuddyTex = clear
texture  _NormalTex = clear
vector   _TargetSize

fragment
void main() {
    vec4 mud = texture(_MuddyTex, uv - texture(_FlowTex, uv).xy * _TargetSize.xy);
    float light = 0.02 * clamp(dot(texture(_NormalTex, uv).xy, vec2(-0.6, 0.8)), -1.0, 1.0);
    result = vec4(clamp(mud.rgb + light, vec3(0.2, 0.13, 0.08), vec3(0.75, 0.58, 0.42)), 1.0);
}

pass
fragment
float Grain(vec2 at) { return fract(sin(dot(floor(at), vec2(127.1, 311.7))) * 43758.5453); }

void main() {
    float lumps = 0.5 * Grain(uv * 16.0) + 0.3 * Grain(uv * 48.0) + 0.2 * Grain(uv * 160.0);
    result = vec4(mix(vec3(0.33, 0.22, 0.14), vec3(0.60, 0.44, 0.30), lumps), 1.0);
}
