# How the UI has moved since the step before, in pixels: what pushes the ink.
shader   Zelk/UI/AddInkFlow
texture  _MainTex = clear
texture  _SubTex  = clear

fragment
float Now(vec2 way) { return texture(_MainTex, uv + way * TargetSize.zw).r; }
void main() {
    vec2 slope = vec2(0.0);
    for (float far = 1.0; far <= 3.0; far += 1.0)
        slope += vec2(Now(vec2(far, 0.0)) - Now(vec2(-far, 0.0)), Now(vec2(0.0, far)) - Now(vec2(0.0, -far)));
    float change = texture(_MainTex, uv).r - texture(_SubTex, uv).r;
    result = vec4(clamp(-change * slope * 2.0, -3.0, 3.0), 0.0, 0.0);
}
