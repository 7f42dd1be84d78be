# Six pictures all around that know how far away everything is: what is drawn later goes behind and before it.
shader   Skybox/6SidedWithDepth
texture  _LeftTex
texture  _RightTex
texture  _UpTex
texture  _DownTex
texture  _FrontTex
texture  _BackTex
texture  _LeftDepthTex
texture  _RightDepthTex
texture  _UpDepthTex
texture  _DownDepthTex
texture  _FrontDepthTex
texture  _BackDepthTex
vector   _Clip = 0.3 1000 0 0    # The nearest and the farthest that the pictures show, in metres.
include  skybox.glsl

depth    always write
fragment
void main() {
    vec3 way = ViewDirection(uv), forward;
    vec2 at = InFace(way, forward);
    result = vec4(IN_FACE(forward, at, _LeftTex, _RightTex, _UpTex, _DownTex, _FrontTex, _BackTex).rgb, 1.0);
    float depth = IN_FACE(forward, at, _LeftDepthTex, _RightDepthTex, _UpDepthTex, _DownDepthTex, _FrontDepthTex, _BackDepthTex).r;
    float metres = _Clip.x * _Clip.y / (_Clip.y - depth * (_Clip.y - _Clip.x));
    vec4 place = Projection * vec4(mat3(View) * way * (metres / dot(way, forward)), 1.0);
    gl_FragDepth = depth < 1.0 ? clamp(0.5 + 0.5 * place.z / place.w, 0.0, 1.0) : 1.0;
}
