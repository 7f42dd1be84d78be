# A line around what a picture shows, made of the blurred picture.
shader   Hidden/MakeOutline
texture  _MainTex = clear

fragment
void main() {
    float near = texture(_MainTex, uv).a;
    result = vec4(vec3(1.0), smoothstep(0.06, 0.2, near) * (1.0 - smoothstep(0.5, 0.72, near)));
}
