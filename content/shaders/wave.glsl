// One step of water that is moved, see src/geometry/simulation/WaveField.h. _MainTex has its height and velocity.
uniform vec4 _TargetSize;  // One pixel, and how many there are.
uniform vec4 _Viscosity;   // The weight of a place among its four neighbours, one over all weights, what is left of velocity and height.

#ifndef VERTEX
vec2 State(vec2 at, float x, float y) { return texture(_MainTex, at + vec2(x, y) * _TargetSize.xy).rg; }
vec2 Moved(vec2 at) {
    vec2 state = State(at, 0.0, 0.0);
    float around = State(at, -1.0, 0.0).r + State(at, 1.0, 0.0).r + State(at, 0.0, -1.0).r + State(at, 0.0, 1.0).r;
    float mean = (around + state.r * _Viscosity.x) * _Viscosity.y;
    float velocity = (state.g + 2.0 * (mean - state.r)) * _Viscosity.z;
    return vec2((state.r + velocity) * _Viscosity.w, velocity);
}
#endif
