#pragma blend premultiplied
#pragma cull off
#pragma depth read
#pragma offset -2
#pragma default _Road 0 0 0 0
// The light that headlamps throw onto the road: a fan on a square that begins at the bumper, where its z is 0.5 behind its middle.
// It bends with the road, or it would hang before the wheels of cars ahead. _Road is how far that rises over the square, in metres:
// x halfway, y at the far end; and how much more at the square's right than in its middle: z halfway, w at the far end.

flat VARYING vec4 tint;
VARYING vec2 onPool;        // x: across, -1 to 1; y: from the bumper, 0 to 1

#ifdef VERTEX
uniform vec4 _Road;

void main()
{
    float ahead = position.z + 0.5;
    float across = position.x * 2.0 * mix(0.35, 1.0, ahead);
    float rise = 0.04 + ahead * ahead * mix(8.0 * _Road.x - _Road.y, _Road.y, ahead);
    float lean = ahead * mix(4.0 * _Road.z - _Road.w, _Road.w, ahead);
    vec3 world = ToWorld(vec3(across * 0.5, rise + lean * across, position.z));
    tint = vec4(_Color.rgb, _Color.a * (1.0 - FogAt(world)));
    onPool = vec2(across, ahead);
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
out vec4 pixel;

void main()
{
    float aside = onPool.x / mix(0.35, 1.0, onPool.y), cover = max(1.0 - aside * aside, 0.0);
    float lit = tint.a * cover * cover * smoothstep(0.0, 0.15, onPool.y) * smoothstep(1.0, 0.2, onPool.y);
    pixel = vec4(tint.rgb * 1.25, 1.0) * lit;          // added in full, it would burn the markings out of pale asphalt
}
#endif
