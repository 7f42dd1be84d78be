# Puts back what a shadow map had in a place before something that moves was drawn there.
shader   Zelk/Light/RestoreShadow
texture  _StillShadows    # As large as the map.

depth    always write
channels none
fragment
void main() { gl_FragDepth = texelFetch(_StillShadows, ivec2(gl_FragCoord.xy), 0).r; }
