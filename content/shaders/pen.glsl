// A pen on its canvas: see Brush.h. Positions tell the end of the line, normals the way out from there.
uniform vec4 _PenColor, _PenParam;
uniform float _PenRadius, _PenLength;
uniform sampler2D _Mask;

#ifdef VERTEX
out vec2 way;
void PlacePen() {
    way = Normal.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position.z * _PenLength + way.x * _PenRadius, way.y * _PenRadius, 0.0, 1.0);
}
#else
in vec2 way;
out vec4 result;
// How much paint gets here.
float Paint() {
    float masked = texture(_Mask, gl_FragCoord.xy * TargetSize.zw).r;
    return smoothstep(_PenParam.x, _PenParam.y, 1.0 - length(way)) * _PenParam.z * (1.0 - masked);
}
#endif
