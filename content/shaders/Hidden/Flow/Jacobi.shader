# One step toward the right pressure.
shader   Hidden/Flow/Jacobi
include  texels.glsl
include  flow.glsl

fragment
void main() {
    result = vec4(Pressed(uv, vec4(Pressure(uv, -1, 0), Pressure(uv, 1, 0), Pressure(uv, 0, -1), Pressure(uv, 0, 1))),
                  0.0, 1.0);
}
