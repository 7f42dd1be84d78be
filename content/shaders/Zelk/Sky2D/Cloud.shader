# Where the clouds of a flat sky are, for one channel: see skies/clouds.glsl. There is one pass for each kind.
shader   Zelk/Sky2D/Cloud
include  skies/colours.glsl
include  skies/flat.glsl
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
