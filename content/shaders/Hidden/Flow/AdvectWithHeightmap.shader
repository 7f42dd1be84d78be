# The liquid carries itself along, and runs down the slopes of a ground.
shader   Hidden/Flow/AdvectWithHeightmap
texture  _FlowTex              = clear
texture  _SubTex               = clear
texture  _AffectedHeightmapTex = clear
include  flow.glsl

fragment
float Height(float x, float y) { return texture(_AffectedHeightmapTex, uv + vec2(x, y) * _TargetSize.xy).r; }
void main() {
    vec2 slope = vec2(Height(1.0, 0.0) - Height(-1.0, 0.0), Height(0.0, 1.0) - Height(0.0, -1.0));
    result = vec4(Advected() - slope, 0.0, 0.0);
}
