// What stands beside the road. A vertex's alpha tells what it is: 0 a lamp that burns at night, 0.1 to 0.45 a row of vines, 0.5 a
// crown, 0.75 its trunk, 1 anything else.

VARYING vec3 shade;

#ifdef VERTEX
uniform vec4 _Global_TreeLightingColor;

// Nothing stops a camera that follows a car off the road. So plants make room where they would hide the next metres: a tree shrinks
// to its foot, whose place is in `uv`, and vines lie down. A trunk, which can stop the car, is only in the way before it.
vec3 MakeRoom(vec3 world)
{
    bool isTree = color.a > 0.47, isTrunk = color.a > 0.6;
    float reach = isTrunk ? 4.5 : 7.5, halfWidth = isTree ? 1.5 : 5.0, fullAt = isTrunk ? 2.0 : halfWidth + 3.5;
    vec3 foot = isTree ? ToWorld(vec3(uv.x, 0.0, uv.y)) : world - vec3(0.0, (0.45 - color.a) * 5.0, 0.0);
    vec2 toFoot = foot.xz - cameraPosition.xz, ahead = vec2(view[0].z, view[2].z) * -reach;
    float along = clamp(dot(toFoot, ahead) / max(dot(ahead, ahead), 0.01), 0.0, 1.0);
    return mix(foot, world, smoothstep(halfWidth, fullAt, distance(toFoot, ahead * along)));
}

void main()
{
    vec3 world = ToWorld(position);
    if (abs(color.a - 0.45) < 0.4)
        world = MakeRoom(world);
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
    paint = mix(vec3(1.0, 0.84, 0.48), paint, step(0.05, color.a));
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
