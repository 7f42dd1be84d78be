# As Zelk/Painted, for wide ground whose corners stand far apart: lamps draw round discs on it.
shader   Zelk/Ground
colour   _Color   = #FFFFFF
without  _LampStrength Zelk/Painted    # By day
include  light.glsl

vertex
out vec3 dark, lit, shadowAt, glow, lampPlace;
void main() {
    vec4 at = ObjectToWorld * vec4(Position, 1.0);
    vec3 normal = WorldNormal();
    vec4 paint = Colour * _Color;
    Light(at.xyz, normal, paint, Surface.xyz, vec3(0.0), dark, lit, shadowAt);
    lampPlace = LampPlace(at.xyz, normal, paint.a);
    glow = vec3(0.0);
    if (_LampStrength > 0.0) {
        vec3 bright, unused;
        Light(at.xyz, normal, paint, Surface.xyz, vec3(1.0), bright, unused, unused);
        glow = bright - dark;
    }
    gl_Position = ViewProjection * at;
}
fragment
in vec3 dark, lit, shadowAt, glow, lampPlace;
out vec4 result;
void main() {
    vec3 colour = dark + lit * Sunlight(shadowAt);
    if (_LampStrength > 0.0) {
        vec3 lamps = texture(_LampMap, lampPlace.xy).rgb * lampPlace.z;
        // Eyes and displays see the first light most.
        vec3 lamplit = dark + glow * 2.5 * lamps / (1.5 + lamps);
        // Light adds up, and display values are about its root: beside a lamp the moon's shadows are faint.
        colour = sqrt(colour * colour + lamplit * lamplit - dark * dark);
    }
    result = vec4(colour, 1.0);
}
