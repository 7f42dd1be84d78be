// A surface on which waves run: how high it is, and how fast it rises.
uniform vec4 _TargetSize, _Viscosity;    // One over width and height, and both; see WaveField.

// The next state, from the heights of the four neighbours. Waves end a little lower than they were.
vec2 Next(vec2 state, vec4 neighbours) {
    float middle = (dot(neighbours, vec4(1.0)) + _Viscosity.x * state.x) * _Viscosity.y;
    float speed = (state.y + middle - state.x) * _Viscosity.z;
    return vec2((state.x + speed) * _Viscosity.w, speed);
}
