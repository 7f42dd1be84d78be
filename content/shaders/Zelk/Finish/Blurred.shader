# What Zelk/Finish/Photo blurs, in half the size: only what is out of focus, or glows. Alpha says how much of it there is,
# so that a sharp tree leaves no rim in the blurred sky behind it.
shader   Zelk/Finish/Blurred
texture  _MainTex
include  focus.glsl

fragment
void main() {
    vec3 colour = texture(_MainTex, uv).rgb;
    float glow = _PhotoGlow * smoothstep(0.5, 0.9, max(colour.r, colour.g));
    float share = clamp(max(Blur(uv), glow), 0.02, 1.0);
    result = vec4(colour * share, share);
}
