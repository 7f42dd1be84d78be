// A liquid as two textures: velocities in texels, and how much more flows away than arrives, with the pressure. Walls are
// where `_BoundTex` is red.
uniform vec4 _TargetSize, _FlowParams;    // One over width and height, and both; cell, step, a quarter, what remains.
uniform sampler2D _FlowTex, _SubTex, _BoundTex;

bool IsWall(vec2 at) { return texture(_BoundTex, at).r > 0.5; }

vec2 Flow(vec2 at, int x, int y) { return Texel(_FlowTex, at, x, y); }
float Pressure(vec2 at, int x, int y) { return Texel(_SubTex, at, x, y).y; }

vec2 Flow(vec2 at) { return texture(_FlowTex, at).xy; }

// What the liquid has brought here.
vec2 Advected(vec2 at) { return _FlowParams.w * Flow(at - _FlowParams.y * Flow(at, 0, 0) * _TargetSize.xy); }

// One step toward the pressure that lets nothing pile up, from that of the four neighbours.
vec2 Pressed(vec2 at, vec4 neighbours) {
    float divergence = Texel(_SubTex, at, 0, 0).x;
    return vec2(divergence, _FlowParams.z * (dot(neighbours, vec4(1.0)) - _FlowParams.x * _FlowParams.x * divergence));
}
