# Lines that show the velocities at their beginnings.
shader   Hidden/Flow/VectorView
texture  _MainTex = clear

vertex
void main() {
    vec2 flow = Position.z > 0.0 ? textureLod(_MainTex, Uv0.xy, 0.0).xy / vec2(textureSize(_MainTex, 0)) : vec2(0.0);
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position.xy + flow, 0.0, 1.0);
}
fragment
out vec4 result;
void main() { result = vec4(1.0); }
