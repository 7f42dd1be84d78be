# The last step of a photo: smooth edges, blur outside of what the camera looks at, glow of lamps, darker corners.
shader   Zelk/Finish/Photo
texture  _MainTex
include  edges.glsl
include  focus.glsl

fragment
// Of Zelk/Finish/Blurred, the second blurred more.
uniform sampler2D _PhotoHalf, _PhotoQuarter;
void main() {
    vec4 soft = texture(_PhotoHalf, uv), strong = texture(_PhotoQuarter, uv);
    float blur = Blur(uv) * 2.0;
    vec3 blurred = mix(soft.rgb / soft.a, strong.rgb / strong.a, clamp(blur - 1.0, 0.0, 1.0));
    vec3 colour = mix(SmoothEdges(_MainTex), blurred, min(blur, 1.0));

    colour += _PhotoGlow * max(strong.rgb - 0.42, 0.0) * (1.0 - colour);
    vec2 aside = uv - 0.5;
    result = vec4(colour * (1.0 - 0.22 * dot(aside, aside)), 1.0);
}
