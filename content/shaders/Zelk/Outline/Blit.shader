# Lays a glowing rim around a silhouette: where the blurred one reaches beyond the sharp one.
shader   Zelk/Outline/Blit
texture  _MainTex      = clear    # Blurred.
texture  _TargetTex    = clear    # Sharp.
colour   _Color        = #FFD933

blend    alpha
channels rgb
fragment
void main() {
    float rim = clamp(3.0 * texture(_MainTex, uv).a, 0.0, 1.0) * (1.0 - texture(_TargetTex, uv).a);
    result = vec4(_Color.rgb, rim * _Color.a);
}
