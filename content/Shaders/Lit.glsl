// Everything solid: vertex colour, sun, light from sky and ground, haze. All of it is worked out per vertex.

VARYING vec3 shade;         // what sky and ground give, haze included
VARYING vec3 sunShade;      // what the sun adds where no shadow falls
VARYING float haze;

#ifdef HAS_MainTex
VARYING vec2 texturePoint;
#endif
#ifdef SHADOWS
VARYING vec3 shadowPoint;
#endif

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    vec3 up = DirectionToWorld(normal);
    vec3 paint = color.rgb * _Color.rgb;
    haze = FogAt(world);
    shade = paint * SkyLight(up) * (1.0 - haze);
    sunShade = paint * SunLight(up) * (1.0 - haze);
#ifdef HAS_MainTex
    texturePoint = uv;
#endif
#ifdef SHADOWS
    shadowPoint = (shadowMatrix * vec4(world, 1.0)).xyz;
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
    vec3 light = shade + sunShade;
#ifdef SHADOWS
    light = shade + sunShade * Shadow(shadowPoint);
#endif
#ifdef HAS_MainTex
    light *= texture(_MainTex, texturePoint).rgb;
#endif
    pixel = vec4(light + fog.rgb * haze, 1.0);
}
#endif
