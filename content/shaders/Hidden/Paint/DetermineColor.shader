# What a stroke has painted dries: the remembered canvas comes nearer to the present one.
shader   Hidden/Paint/DetermineColor
texture  _Src1
texture  _Src2
number   _DetermineFactor

fragment
void main() { result = mix(texture(_Src1, uv), texture(_Src2, uv), _DetermineFactor); }
