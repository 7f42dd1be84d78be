# A round pen, with one pass for each way to paint.
shader   Hidden/Paint/Pen
include  pen.glsl

# How thick the paint of a stroke lies.
cull     off
depth    off
blend    max
vertex
void main() { PlacePen(); }
fragment
void main() { result = vec4(Held()); }

pass
# Toward the colour, as its alpha says.
cull     off
depth    off
blend    alpha
vertex
void main() { PlacePen(); }
fragment
void main() { result = vec4(_PenColor.rgb, Cover(_PenColor.a)); }

pass
# Over it. Hidden/Paint/PenAlpha puts its alpha right.
cull     off
depth    off
blend    premultiplied
vertex
void main() { PlacePen(); }
fragment
void main() { result = vec4(_PenColor.rgb, 1.0) * Cover(1.0); }

pass
# Adds.
cull     off
depth    off
blend    add
vertex
void main() { PlacePen(); }
fragment
void main() { result = _PenColor * Paint(); }

pass
# Subtracts.
cull     off
depth    off
blend    subtract
vertex
void main() { PlacePen(); }
fragment
void main() { result = _PenColor * Paint(); }

pass
# Toward the colour, and adds to alpha.
cull     off
depth    off
blend    alpha add
vertex
void main() { PlacePen(); }
fragment
void main() { result = vec4(_PenColor.rgb, Cover(_PenColor.a)); }

pass
# Toward the colour, and subtracts from alpha.
cull     off
depth    off
blend    alpha subtract
vertex
void main() { PlacePen(); }
fragment
void main() { result = vec4(_PenColor.rgb, Cover(_PenColor.a)); }

pass
# The same for two numbers: overwrites,
cull     off
depth    off
blend    premultiplied
channels rg
vertex
void main() { PlacePen(); }
fragment
void main() { result = vec4(_PenColor.rgb, 1.0) * Cover(1.0); }

pass
# adds,
cull     off
depth    off
blend    add
channels rg
vertex
void main() { PlacePen(); }
fragment
void main() { result = _PenColor * Paint(); }

pass
# and goes toward them as alpha says.
cull     off
depth    off
blend    alpha
channels rg
vertex
void main() { PlacePen(); }
fragment
void main() { result = vec4(_PenColor.rgb, Cover(_PenColor.a)); }
