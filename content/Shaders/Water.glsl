// Mirrors the sky, the more the flatter one looks at it, with bands where the wind ruffles it.

VARYING vec3 shade;
VARYING vec3 ripple;        // xy: the place, z: how strong
#ifdef REALTIME_REFLECTIONS_ON
VARYING vec3 fromCamera;
#endif

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    vec3 way = normalize(world - cameraPosition.xyz);
    vec3 deep = color.rgb * (sky.rgb + 0.6 * SunLight(vec3(0.0, 1.0, 0.0)));
    vec3 mirrored = OpenSky(normalize(vec3(way.x, abs(way.y) * 1.5 + 0.03, way.z)));
    float haze = FogAt(world);
    shade = mix(mix(deep, mirrored, clamp(0.8 - abs(way.y) * 2.5, 0.25, 1.0)), HazeTowards(way), haze);
    ripple = vec3(uv * vec2(0.11, 0.19), 0.09 * max(1.0 - haze * 5.0, 0.0));
#ifdef REALTIME_REFLECTIONS_ON
    fromCamera = world - cameraPosition.xyz;
#endif
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
out vec4 pixel;

void main()
{
    vec2 zigzag = abs(fract(ripple.xy) - 0.5);
    float wave = abs(fract(ripple.y * 1.3 + zigzag.x * 0.8 + zigzag.y + screen.z * 0.1) - 0.5);
    vec3 water = shade;
#ifdef REALTIME_REFLECTIONS_ON
    vec3 mirror = normalize(vec3(fromCamera.x, abs(fromCamera.y), fromCamera.z));
    water = mix(water, WithSurroundings(water, mirror, 2.0), ripple.z * 4.0);
#endif
    pixel = vec4(water + ripple.z * smoothstep(0.34, 0.44, wave), 1.0);
}
#endif
