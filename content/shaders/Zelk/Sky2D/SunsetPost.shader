# A flat sky with sun, moon, stars and clouds, over the colours of Zelk/Sky2D/Sunset. A calm sea mirrors it. The second
# pass draws nights, so that by day nobody has to look for stars.
shader   Zelk/Sky2D/SunsetPost
texture  _BGTex = white
texture  _CloudTex = black
include  skies/colours.glsl
include  skies/night.glsl
include  skies/flat.glsl
include  skies/flatpicture.glsl

fragment
void main() { result = vec4(Picture(uv, false) + Grain(gl_FragCoord.xy), 1.0); }
pass
fragment
void main() { result = vec4(Picture(uv, true) + Grain(gl_FragCoord.xy), 1.0); }
