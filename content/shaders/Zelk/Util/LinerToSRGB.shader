# From amounts of light to what the display shows.
shader   Zelk/Util/LinerToSRGB
texture  _MainTex
number   _Factor = 1

fragment
void main() {
    vec3 light = texture(_MainTex, uv).rgb * _Factor;
    vec3 shown = mix(light * 12.92, 1.055 * pow(light, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, light));
    result = vec4(shown, 1.0);
}
