# Bends a picture like a fisheye lens: what is as far from the middle lies at the same angle.
shader   Hidden/Zelk/FisheyeLens
texture  _MainTex
number   _TanSrcHalfFovY = 0.36    # Of the picture.
number   _DstHalfFovY = 0.3        # Of the result, in radians.

fragment
void main() {
    vec2 shape = vec2(TargetSize.x / TargetSize.y, 1.0), place = (2.0 * uv - 1.0) * shape;
    float away = length(place), scale = tan(away * _DstHalfFovY) / (max(away, 0.001) * _TanSrcHalfFovY);
    result = texture(_MainTex, place * scale / shape * 0.5 + 0.5);
}
