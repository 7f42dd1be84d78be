// A pen on its canvas: see Brush.h. Positions tell the end of the line, normals the way out from there.
uniform vec4 _PenColor, _PenParam;
uniform float _PenRadius, _PenLength;
uniform sampler2D _Mask, _ThicknessCopy;

#ifdef VERTEX
out vec2 way;
void PlacePen() {
    way = Normal.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position.z * _PenLength + way.x * _PenRadius, way.y * _PenRadius, 0.0, 1.0);
}
#else
in vec2 way;
out vec4 result;
// How much paint the pen holds out here, and how much of its stroke lies here already.
float Held() {
    float masked = texture(_Mask, gl_FragCoord.xy * TargetSize.zw).r;
    return smoothstep(_PenParam.x, _PenParam.y, 1.0 - length(way)) * _PenParam.z * (1.0 - masked);
}
float Thickness() { return texture(_ThicknessCopy, gl_FragCoord.xy * TargetSize.zw).r; }
// How much gets here. However often a stroke crosses a place, that gets no more than the pen holds out at once.
float Paint() {
    float more = Held() - Thickness();
    // The thickness is kept in steps of 1/255.
    return more > 0.004 ? more : 0.0;
}
// The same for paint that covers what is below it, up to this much.
float Cover(float most) { return most * Paint() / max(1.0 - most * Thickness(), 0.001); }
#endif
