// What stands beside the road. Where a vertex's alpha is 0, a lamp burns at night.

VARYING vec3 shade;

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    vec3 up = DirectionToWorld(normal);
    float toSun = dot(up, sunDirection.xyz);
    // The sun reaches a little around each corner, or all faces in the shade would look alike.
    vec3 light = SkyLight(up) * 1.12 + sun.rgb * (max(toSun, 0.0) * 0.55 + (toSun + 1.3) * 0.11);
    light /= max(light.r / 1.25, 1.0);      // or pale walls would lose their colour in a low sun
    vec3 paint = color.rgb * _Color.rgb * light;
#ifdef NIGHT_MODE_ON
    paint = mix(vec3(1.0, 0.84, 0.48), paint, color.a);
#endif
    shade = mix(paint, HazeTowards(world - cameraPosition.xyz), FogAt(world));
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(shade, 1.0);
}
#endif
