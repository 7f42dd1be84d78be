# Writes the camera's depth into the target's.
shader   Zelk/Util/CopyDepthFromCameraDepth
texture  _CameraDepth

depth    always write
channels none
fragment
void main() { gl_FragDepth = texture(_CameraDepth, uv).r; }
