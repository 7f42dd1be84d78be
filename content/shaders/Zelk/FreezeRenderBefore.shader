# Lays a stored picture into the target, colour and depth, for things to be drawn before and behind it.
shader   Zelk/FreezeRenderBefore
texture  _ColorTexture
texture  _DepthTexture

depth    always write
fragment
void main() {
    result = texture(_ColorTexture, uv);
    gl_FragDepth = texture(_DepthTexture, uv).r;
}
