# A ribbon that faces the eye. Each of its points stands in two vertices, which the shader pulls apart.
shader   Zelk/Line
texture  _MainTex = white    # Runs along the line from left to right.
colour   _Color
queue    transparent

cull     off
depth    less-equal
blend    alpha
vertex
out vec4 colour;
out vec2 uv;
void main() {
    vec3 at = (ObjectToWorld * vec4(Position, 1.0)).xyz;
    vec3 along = mat3(ObjectToWorld) * Normal;
    // An orthographic view looks everywhere the same way.
    vec3 back = vec3(View[0].z, View[1].z, View[2].z);
    vec3 toEye = Projection[3].w == 1.0 ? back : CameraPosition - at;
    vec3 aside = cross(along, toEye);
    at += aside * (Uv0.y * inversesqrt(max(dot(aside, aside), 1e-12)));
    gl_Position = ViewProjection * vec4(at, 1.0);
    colour = Colour * _Color;
    uv = vec2(Uv0.x, sign(Uv0.y) * 0.5 + 0.5);
}
fragment
in vec4 colour;
in vec2 uv;
out vec4 result;
void main() { result = texture(_MainTex, uv) * colour; }
