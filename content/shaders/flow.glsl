// A liquid as two textures: velocities in texels, and how much more flows away than arrives, with the pressure. Walls are
// where `_BoundTex` is red.
uniform vec4 _TargetSize, _FlowParams;    // One over width and height, and both; cell, step, a quarter, what remains.
uniform sampler2D _FlowTex, _SubTex, _BoundTex;

bool IsWall(vec2 at) { return texture(_BoundTex, at).r > 0.5; }

// The texel there and those beside it; beyond the edge there is the last one again. Cheaper than to look between them.
ivec2 Beside(vec2 at, int x, int y) {
    return clamp(ivec2(at * _TargetSize.zw) + ivec2(x, y), ivec2(0), ivec2(_TargetSize.zw) - 1);
}
vec2 Flow(vec2 at, int x, int y) { return texelFetch(_FlowTex, Beside(at, x, y), 0).xy; }
float Pressure(vec2 at, int x, int y) { return texelFetch(_SubTex, Beside(at, x, y), 0).y; }

vec2 Flow(vec2 at) { return texture(_FlowTex, at).xy; }

// What the liquid has brought here.
vec2 Advected(vec2 at) { return _FlowParams.w * Flow(at - _FlowParams.y * Flow(at, 0, 0) * _TargetSize.xy); }

// One step toward the pressure that lets nothing pile up, from that of the four neighbours.
vec2 Pressed(vec2 at, vec4 neighbours) {
    float divergence = texelFetch(_SubTex, Beside(at, 0, 0), 0).x;
    return vec2(divergence, _FlowParams.z * (dot(neighbours, vec4(1.0)) - _FlowParams.x * _FlowParams.x * divergence));
}
