# What stands in the sun's way, drawn into the shadow map from the sun's side. Where slopes of a roof do not quite meet,
# its ceiling still keeps the sun out.
shader   Zelk/Light/Shadow

cull     off
channels none
offset   0 2
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
void main() {}
