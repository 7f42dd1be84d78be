# The glimmer around a lamp itself. The mesh is a square from -1 to 1 in x and y, its matrix puts it at the lamp; it
# turns to the eye by itself.
shader   Zelk/Light/Halo
colour   _Color = #FFA852
queue    transparent

cull     off
depth    less
blend    add
vertex
out vec2 place;
void main() {
    place = Position.xy;
    float radius = length(ObjectToWorld[0].xyz);
    vec4 at = View * vec4(ObjectToWorld[3].xyz, 1.0) + vec4(Position.xy * radius, 0.0, 0.0);
    gl_Position = Projection * at;
    // As deep as if it hung before the lamp, not inside it.
    vec4 before = Projection * (at - vec4(0.0, 0.0, 0.6, 0.0));
    gl_Position.z = before.z / before.w * gl_Position.w;
}
fragment
uniform float _LampStrength;
in vec2 place;
out vec4 result;
void main() {
    float near = max(1.0 - length(place), 0.0);
    result = vec4(_Color.rgb * 0.8 * _LampStrength * (near * near * near * 0.55 + near * 0.1), 0.0);
}
