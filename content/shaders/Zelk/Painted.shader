# As Zelk/Toy, but for a texture: what models are made of, whose colours stand in their corners.
shader   Zelk/Painted
colour   _Color   = #FFFFFF
include  light.glsl

vertex
out vec3 dark, lit, shadowAt;
void main() {
    vec4 at = ObjectToWorld * vec4(Position, 1.0);
    Light(at.xyz, WorldNormal(), Colour * _Color, Surface.xyz, dark, lit, shadowAt);
    gl_Position = ViewProjection * at;
}
fragment
in vec3 dark, lit, shadowAt;
out vec4 result;
void main() { result = vec4(dark + lit * Sunlight(shadowAt), 1.0); }
