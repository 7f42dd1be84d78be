# Lays a glowing rim around a silhouette: where the blurred one reaches beyond the sharp one. It is dark outside, so
# that it can be seen on bright grass as well.
shader   Zelk/Outline/Blit
texture  _MainTex      = clear    # Blurred.
texture  _TargetTex    = clear    # Sharp.
colour   _Color        = #FFD933
colour   _Edge         = #6B4A12

blend    alpha
channels rgb
fragment
void main() {
    float near = texture(_MainTex, uv).a;
    float rim = clamp(5.0 * near, 0.0, 1.0) * (1.0 - texture(_TargetTex, uv).a);
    result = vec4(mix(_Edge.rgb, _Color.rgb, smoothstep(0.04, 0.14, near)), rim * _Color.a);
}
