# Leaves the picture as it is, but nothing of it counts as UI any more.
shader   Zelk/UI/ClearAlpha
queue    transparent

cull     off
depth    off
channels a
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
out vec4 result;
void main() { result = vec4(0.0); }
