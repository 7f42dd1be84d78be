# Nothing but stars and the Milky Way, all around: for a sky that turns behind a night.
shader   Skybox/Stars
colour   _SkyTop   = #101B3E
colour   _MilkyWay = #2B3A6B        # Added in its middle.
include  skybox.glsl
include  skies/colours.glsl
include  skies/night.glsl

depth    less-equal
fragment
void main() {
    vec3 way = normalize(ViewDirection(uv));
    vec2 sheet = SheetOf(way);
    vec3 colour = _SkyTop.rgb + _MilkyWay.rgb * exp(-1.5 * abs(BandOf(way)));
    result = vec4(colour + Stars(22.0 * sheet, 0.09, 0.5) + Stars(9.0 * sheet, 0.06, 0.25), 1.0);
}
