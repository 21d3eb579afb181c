#pragma blend alpha
#pragma depth read
// A veil before the spokes of a wheel: the faster it turns, the less of them is seen.

VARYING vec4 tint;

#ifdef VERTEX
uniform vec4 _AngularVelocity;      // radians a second

void main()
{
    vec3 world = ToWorld(position);
    vec3 up = DirectionToWorld(normal);
    vec3 lit = color.rgb * (SkyLight(up) * 0.8 + 0.34 + SunLight(up) * 0.3);
    tint = vec4(mix(lit, fog.rgb, FogAt(world)), smoothstep(15.0, 55.0, length(_AngularVelocity.xyz)) * 0.9);
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
out vec4 pixel;

void main()
{
    pixel = tint;
}
#endif
