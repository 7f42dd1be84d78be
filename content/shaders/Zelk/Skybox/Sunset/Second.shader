# The sky around the viewer with sun, moon, stars and clouds, over the colours of Zelk/Skybox/Sunset/First. The second pass
# draws nights, so that by day nobody has to look for stars.
shader   Zelk/Skybox/Sunset/Second
texture  _BGTex = white
texture  _CloudTex = black
texture  _CloudShadowTex = white
include  skies/colours.glsl
include  skies/night.glsl
include  skies/round.glsl
include  skies/roundpicture.glsl

depth    less-equal
fragment
void main() { result = vec4(Picture(uv, false) + Grain(gl_FragCoord.xy), 1.0); }
pass
depth    less-equal
fragment
void main() { result = vec4(Picture(uv, true) + Grain(gl_FragCoord.xy), 1.0); }
