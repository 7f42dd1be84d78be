# What stands in the sun's way, drawn into the shadow map from the sun's side.
shader   Zelk/Light/Shadow

channels none
offset   0 2
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
void main() {}
