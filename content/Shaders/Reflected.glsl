#pragma cull off
// The scenery, bent into a round picture of half of all directions: straight ahead in its middle, the horizon at its edge.
// Far things fade, and their colour with them.

VARYING vec4 shade;
VARYING vec3 texturePoint;  // z: metres before the camera

#ifdef VERTEX
uniform float _RR_NearClipPlane;
uniform float _RR_FarClipPlane;

void main()
{
    vec3 world = ToWorld(position), up = DirectionToWorld(normal);
    vec3 seen = (view * vec4(world, 1.0)).xyz;
    float distance = length(seen), far = (distance - _RR_NearClipPlane) / (_RR_FarClipPlane - _RR_NearClipPlane);
    vec3 paint = color.rgb * _Color.rgb * (SkyLight(up) + SunLight(up) * 0.7);
#ifdef NIGHT_MODE_ON
    paint = mix(vec3(1.0, 0.84, 0.48), paint, step(0.05, color.a));
#endif
    shade = vec4(paint, 1.0) * clamp((1.0 - far) * 3.0, 0.0, 1.0);
    texturePoint = vec3(uv, -seen.z);
    // What lies behind the camera is pressed against the edge, or it would fly off into the endless.
    vec2 point = seen.z < 0.0 ? seen.xy / (distance - seen.z) : normalize(seen.xy + 0.0001) * (1.0 + 0.3 * seen.z / distance);
    gl_Position = vec4(point * 0.96, far * 2.0 - 1.0, 1.0) * distance;
}
#else
uniform sampler2D _MainTex;
out vec4 pixel;

void main()
{
    pixel = shade;
#ifdef HAS_MainTex
    pixel.rgb *= texture(_MainTex, texturePoint.xy).rgb;
#endif
    if (texturePoint.z < -0.5)
        discard;
}
#endif
