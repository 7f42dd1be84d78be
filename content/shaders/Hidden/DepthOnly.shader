# Only how far away a thing is.
shader   Hidden/DepthOnly

channels none
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
void main() {}
