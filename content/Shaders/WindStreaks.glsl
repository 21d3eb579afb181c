#pragma blend alpha
#pragma cull off
#pragma depth off
// Thin lines over the picture that fly outwards. They begin far enough out to leave the road ahead clear.

VARYING vec3 streak;        // across, along, strength

#ifdef VERTEX
uniform vec4 _Wind;         // from where, how strong, how far they have flown
uniform float _Aspect;

void main()
{
    float flown = _Wind.w + uv.y;
    float life = fract(flown);
    float chance = fract(sin(floor(flown) * 12.9898 + uv.x * 78.233) * 437.585);      // another way for each flight
    float angle = (uv.x + chance) * 6.2832;
    vec2 way = vec2(cos(angle), sin(angle));
    float radius = (0.5 + chance * 0.25) * exp2(life * 1.5 + position.y * (0.3 + 0.35 * _Wind.z));
    vec2 place = way * radius + vec2(-way.y, way.x) * position.x * 0.0045 * radius;
    float shown = clamp((_Wind.z * 1.2 - uv.y) * 5.0, 0.0, 1.0);                       // more of them in more wind
    streak = vec3(position.xy, shown * min(life * 4.0, 1.0) * (0.2 + 0.25 * _Wind.z));
    gl_Position = vec4(_Wind.xy + place * vec2(1.3 / _Aspect, 1.0), 0.0, 1.0);
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(0.92, 0.96, 1.0, (1.0 - abs(streak.x)) * 4.0 * streak.y * (1.0 - streak.y) * streak.z);
}
#endif
