# Copies a part of a picture that has its top row first, and turns it upright.
shader   Zelk/Util/CopyRGBUVStartsAtTopRect
texture  _MainTex
vector   _BlitRect = 0 0 1 1    # Two corners, in texture coordinates of the source.

fragment
void main() {
    float top = min(_BlitRect.y, _BlitRect.w), bottom = max(_BlitRect.y, _BlitRect.w);
    vec2 at = vec2(mix(_BlitRect.x, _BlitRect.z, uv.x), mix(bottom, top, uv.y));
    result = vec4(texture(_MainTex, at).rgb, 1.0);
}
