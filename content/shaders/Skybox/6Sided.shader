# Six pictures all around, behind everything.
shader   Skybox/6Sided
texture  _LeftTex
texture  _RightTex
texture  _UpTex
texture  _DownTex
texture  _FrontTex
texture  _BackTex
include  skybox.glsl

depth    less-equal
fragment
void main() {
    vec3 forward;
    vec2 at = InFace(ViewDirection(uv), forward);
    result = vec4(IN_FACE(forward, at, _LeftTex, _RightTex, _UpTex, _DownTex, _FrontTex, _BackTex).rgb, 1.0);
}
