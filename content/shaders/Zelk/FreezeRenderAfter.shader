# Stores a picture together with the depth of the camera at work.
shader   Zelk/FreezeRenderAfter
texture  _ColorTexture
texture  _CameraDepth

depth    always write
fragment
void main() {
    result = texture(_ColorTexture, uv);
    gl_FragDepth = texture(_CameraDepth, uv).r;
}
