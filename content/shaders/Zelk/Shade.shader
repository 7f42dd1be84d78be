# The shade below toys that no shadow map reaches: a cloth over what they stand on, whose corners know how much open sky
# there is (see the alpha of paint in light.glsl).
shader   Zelk/Shade
colour   _Color   = #4A3A38    # What is left of the light where there is none.
queue    transparent

depth    less-equal
blend    multiply
offset   -1 -8
vertex
out vec3 light;
void main() {
    light = mix(_Color.rgb, vec3(1.0), Colour.a);
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec3 light;
out vec4 result;
void main() { result = vec4(light, 1.0); }
