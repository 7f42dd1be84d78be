# Where the clouds around the viewer are, for one channel: see skies/clouds.glsl. There is one pass for each kind.
shader   Zelk/Skybox/Sunset/Cloud
include  skies/colours.glsl
include  skies/round.glsl
include  skies/clouds.glsl

fragment
void main() { result = vec4(Radiatus(Ceiling(uv)) * Seen(uv)); }
pass
fragment
void main() { result = vec4(Circle(Ring(uv)) * Seen(uv)); }
pass
fragment
void main() { result = vec4(Cumulus(Panorama(uv)) * Seen(uv)); }
pass
fragment
void main() { result = vec4(Cumulonimbus(Panorama(uv)) * Seen(uv)); }
pass
fragment
void main() { result = vec4(Chessboard(Panorama(uv)) * Seen(uv)); }
