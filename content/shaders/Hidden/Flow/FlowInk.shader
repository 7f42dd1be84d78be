# Ink that a flow carries along, and that fades.
shader   Hidden/Flow/FlowInk
texture  _FlowTex = clear
texture  _InkTex  = clear

fragment
uniform vec4 _FlowFactor;  // The way at a velocity of 1, in texture coordinates; how much fades.
void main() {
    vec4 ink = texture(_InkTex, uv - texture(_FlowTex, uv).rg * _FlowFactor.xy);
    result = max(ink * (1.0 - _FlowFactor.w) - 0.002, 0.0);
}
