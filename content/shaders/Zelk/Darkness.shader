# One colour on the far sides of a mesh: for whoever stands inside of it.
shader   Zelk/Darkness
colour   _Color
number   _Alpha = 1
queue    transparent

cull     front
depth    less-equal
blend    alpha
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
out vec4 result;
void main() { result = vec4(_Color.rgb, _Alpha); }
