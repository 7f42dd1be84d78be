# Where the UI is, and for a while where it was.
shader   Zelk/UI/AlphaFade
texture  _MainTex = clear
texture  _SubTex  = clear   # The UI in the step before.

blend    alpha
fragment
void main() {
    float now = texture(_MainTex, uv).r, before = texture(_SubTex, uv).r;
    result = vec4(vec3(now), now >= before && now > 0.0 ? 1.0 : 0.12);
}
