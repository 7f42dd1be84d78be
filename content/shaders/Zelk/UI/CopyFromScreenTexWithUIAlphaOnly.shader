# Where the UI is in the finished frame, whose copy has its top row first.
shader   Zelk/UI/CopyFromScreenTexWithUIAlphaOnly
texture  _Zelk_ScreenTexWithUI = clear

fragment
void main() { result = vec4(texture(_Zelk_ScreenTexWithUI, vec2(uv.x, 1.0 - uv.y)).a); }
