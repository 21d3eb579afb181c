#pragma default _Gloss 1
// Car paint and glass: like Lit, and mirrors the sky and the sun the more, the flatter one looks at it.

VARYING vec3 shade;
VARYING vec3 sunShade;
VARYING vec3 up;
VARYING vec3 fromCamera;
VARYING float haze;

#ifdef SHADOWS
VARYING vec3 shadowPoint;
#endif

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    up = DirectionToWorld(normal);
    fromCamera = world - cameraPosition.xyz;
    vec3 paint = color.rgb * _Color.rgb;
    haze = FogAt(world);
    shade = paint * SkyLight(up);
    sunShade = paint * SunLight(up);
#ifdef SHADOWS
    shadowPoint = (shadowMatrix * vec4(world, 1.0)).xyz;
#endif
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
uniform float _Gloss;
#ifdef HAS_Reflection
uniform sampler2D _Reflection;
#endif
out vec4 pixel;

vec3 Mirrored(vec3 direction)
{
    vec3 earth = ground.rgb * 0.7;
    float below = smoothstep(0.02, -0.12, direction.y);
#ifdef HAS_Reflection
    vec3 above = texture(_Reflection, direction.xz / (1.0 + max(direction.y, 0.0)) * 0.5 + 0.5).rgb;
#else
    vec3 above = SkyColor(direction);
#endif
    return mix(above, earth, below);
}

void main()
{
    vec3 normal = normalize(up);
    vec3 look = normalize(fromCamera);
    float flat_ = 1.0 - max(-dot(look, normal), 0.0);
    vec3 mirror = reflect(look, normal);
    float lit = 1.0;
#ifdef SHADOWS
    lit = Shadow(shadowPoint);
#endif
    float strength = _Gloss * mix(0.1, 0.75, flat_ * flat_ * flat_);
    float glint = smoothstep(0.985, 0.998, dot(mirror, sunDirection.xyz)) * _Gloss * lit;
    vec3 light = mix(shade + sunShade * lit, Mirrored(mirror), strength) + sun.rgb * glint * 0.8;
    pixel = vec4(mix(light, fog.rgb, haze), 1.0);
}
#endif
