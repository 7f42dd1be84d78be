# Makes the target transparent and leaves its colours.
shader   Zelk/Util/ClearAlpha

channels a
fragment
void main() { result = vec4(0.0); }
