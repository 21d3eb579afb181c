// What stands beside the road. Where a vertex's alpha is 0, a lamp burns at night.

VARYING vec3 shade;

#ifdef VERTEX
uniform vec4 _Global_TreeLightingColor;

void main()
{
    vec3 world = ToWorld(position);
    vec3 up = DirectionToWorld(normal);
    float toSun = dot(up, sunDirection.xyz);
    // The sun reaches a little around each corner, or all faces in the shade would look alike.
    vec3 light = SkyLight(up) * 1.12 + sun.rgb * (max(toSun, 0.0) * 0.55 + (toSun + 1.3) * 0.11);
    light /= max(light.r / 1.25, 1.0);      // or pale walls would lose their colour in a low sun
    vec3 paint = color.rgb * _Color.rgb * light;
#ifdef FINE_SHADERS
    // The sun shines through leaves, which is all that is green, most where they are seen from the side.
    vec3 look = normalize(world - cameraPosition.xyz);
    float leaf = clamp((color.g - max(color.r, color.b)) * 20.0, 0.0, 1.0);
    paint += _Global_TreeLightingColor.rgb * leaf * max(dot(look, sunDirection.xyz) * 0.7 + 0.3, 0.0) * (1.0 - abs(dot(look, up)));
#endif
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
