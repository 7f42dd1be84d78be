# Adds a picture to the target, as amounts of light.
shader   Zelk/Util/Add
texture  _MainTex

blend    add
fragment
void main() {
    vec3 shown = texture(_MainTex, uv).rgb;
    vec3 light = mix(shown / 12.92, pow((shown + 0.055) / 1.055, vec3(2.4)), step(0.04045, shown));
    result = vec4(light, 1.0);
}
