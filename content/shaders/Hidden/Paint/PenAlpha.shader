# What Pen has made too opaque while it painted over everything.
shader   Hidden/Paint/PenAlpha
include  pen.glsl

cull     off
depth    off
blend    subtract
channels a
vertex
void main() { PlacePen(); }
fragment
void main() { result = vec4((1.0 - _PenColor.a) * Cover(1.0)); }
