// One step of a liquid in the plane, see src/geometry/simulation/FlowField.h. _FlowTex is its velocity, in pixels for each
// unit of time, and _SubTex the divergence in red and the pressure in green.
uniform vec4 _TargetSize;  // One pixel, and how many there are.
uniform vec4 _FlowParams;  // The length of a pixel and of a step, the share of each neighbour, and what is left.

#ifndef VERTEX
// The present pixel, or another one near it.
ivec2 Near(int x, int y) { return clamp(ivec2(gl_FragCoord.xy) + ivec2(x, y), ivec2(0), ivec2(_TargetSize.zw) - 1); }
vec2 Velocity(int x, int y) { return texelFetch(_FlowTex, Near(x, y), 0).rg; }
vec2 Params(int x, int y) { return texelFetch(_SubTex, Near(x, y), 0).rg; }
// What comes along from where the liquid was before.
vec2 Advected() {
    vec2 way = Velocity(0, 0) * _FlowParams.y / _FlowParams.x;
    return texture(_FlowTex, (gl_FragCoord.xy - way) * _TargetSize.xy).rg * _FlowParams.w;
}
vec2 Relaxed(float wall) {
    float pressure = Params(-1, 0).g + Params(1, 0).g + Params(0, -1).g + Params(0, 1).g;
    float divergence = Params(0, 0).r;
    return vec2(divergence, (pressure - divergence) * _FlowParams.z * (1.0 - wall));
}
#endif
