# A liquid carries ink along, which fades.
shader   Hidden/Flow/FlowInk
texture  _FlowTex = clear
texture  _InkTex = clear
vector   _FlowFactor    # Shares of the picture for each texel of the flow; 0; what vanishes.

fragment
void main() {
    vec4 ink = texture(_InkTex, uv - texture(_FlowTex, uv).xy * _FlowFactor.xy);
    result = max(ink - _FlowFactor.w, 0.0);
}
