# Where the UI comes, it pushes the water up, and where it goes, the water falls.
shader   Zelk/UI/AddWave
texture  _MainTex = clear
texture  _SubTex  = clear

blend    add
fragment
void main() {
    float change = texture(_MainTex, uv).r - texture(_SubTex, uv).r;
    result = vec4(change * 0.25, 0.0, 0.0, 1.0);
}
