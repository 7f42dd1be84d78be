# The last step of a photo: smooth edges, blur outside of what the camera looks at, glow of lamps, darker corners.
shader   Zelk/Finish/Photo
texture  _MainTex                   # With two smaller levels: blurred, and blurred more.
texture  _CameraDepth
vector   _Focus = 1 600 50 20       # Near and far plane, distance of the focus, and how far around it is sharp.
number   _Glow                      # 1.1 in the evening and at night.
include  edges.glsl

fragment
void main() {
    vec3 colour = SmoothEdges(_MainTex, uv);
    vec3 soft = textureLod(_MainTex, uv, 1.0).rgb, strong = textureLod(_MainTex, uv, 2.0).rgb;

    float near = _Focus.x, far = _Focus.y;
    float depth = texture(_CameraDepth, uv).r * 2.0 - 1.0;
    float range = 2.0 * near * far / (far + near - depth * (far - near));
    float blur = clamp((abs(range - _Focus.z) - _Focus.w) / (1.5 * _Focus.z), 0.0, 0.8);
    colour = blur < 0.5 ? mix(colour, soft, blur * 2.0) : mix(soft, strong, blur * 2.0 - 1.0);

    colour += _Glow * max(strong - 0.42, 0.0) * (1.0 - colour);
    vec2 aside = uv - 0.5;
    result = vec4(colour * (1.0 - 0.22 * dot(aside, aside)), 1.0);
}
