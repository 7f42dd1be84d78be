# A liquid carries ink along, which fades.
shader   Hidden/Flow/FlowInk
texture  _FlowTex = clear
texture  _InkTex = clear
vector   _FlowFactor    # Shares of the picture for each texel of the flow; 0; what vanishes.

fragment
void main() {
    // The flow changes little from texel to texel, so the nearest one does.
    vec2 flow = texelFetch(_FlowTex, ivec2(uv * vec2(textureSize(_FlowTex, 0))), 0).xy;
    result = max(texture(_InkTex, uv - flow * _FlowFactor.xy) - _FlowFactor.w, 0.0);
}
