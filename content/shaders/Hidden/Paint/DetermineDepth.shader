# Paint that has dried no longer counts as thick.
shader   Hidden/Paint/DetermineDepth
texture  _Src1
number   _DetermineFactor

fragment
void main() { result = texture(_Src1, uv) * _DetermineFactor; }
