#pragma cull front
// What hangs upside down below the workshop's floor. The room has its light in its colours; a car has a skin, and fades.

VARYING vec4 tint;
#ifdef HAS_MainTex
flat VARYING vec3 paint;
VARYING vec2 texturePoint;
#endif

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
#ifdef HAS_MainTex
    vec3 up = DirectionToWorld(normal) * vec3(1.0, -1.0, 1.0);
    tint = vec4((SkyLight(up) + SunLight(up) * 0.5 + 0.5) * color.g, clamp(-world.y * 0.75, 0.0, 1.0));
    paint = _Color.rgb;
    texturePoint = uv;
#elif defined(CAR)
    tint = vec4(mix(color.rgb * _Color.rgb * 0.8, vec3(0.13, 0.13, 0.19), clamp(-world.y * 0.75, 0.0, 1.0)), 1.0);
#else
    tint = color;
#endif
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
#ifdef HAS_MainTex
uniform sampler2D _MainTex;
#endif
out vec4 pixel;

void main()
{
#ifdef HAS_MainTex
    vec4 skin = textureLod(_MainTex, texturePoint, 2.0);
    pixel = vec4(mix((skin.rgb + skin.a * paint) * tint.rgb, vec3(0.13, 0.13, 0.19), tint.a), 1.0);
#else
    pixel = tint;
#endif
}
#endif
