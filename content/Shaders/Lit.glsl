// Everything solid: vertex colour, sun, light from sky and ground, haze. All of it is worked out per vertex, and as
// little as possible travels to the pixels: that is what most triangles cost.

VARYING vec4 shade;         // a: how much haze is still to come

#ifdef HAS_MainTex
VARYING vec2 texturePoint;
#endif
#ifdef SHADOWS
VARYING vec3 sunShade;      // what the sun adds where no shadow falls
VARYING vec3 shadowPoint;
#endif

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    vec3 up = DirectionToWorld(normal);
    vec3 paint = color.rgb * _Color.rgb;
    float haze = FogAt(world);
    vec3 light = SkyLight(up);
#ifdef SHADOWS
    sunShade = paint * SunLight(up) * (1.0 - haze);
    shadowPoint = (shadowMatrix * vec4(world, 1.0)).xyz;
#else
    light += SunLight(up);
#endif
#ifdef HAS_MainTex
    texturePoint = uv;
    shade = vec4(paint * light * (1.0 - haze), haze);
#else
    shade = vec4(mix(paint * light, fog.rgb, haze), 0.0);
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
    vec3 light = shade.rgb;
#ifdef SHADOWS
    light += sunShade * Shadow(shadowPoint);
#endif
#ifdef HAS_MainTex
    light = light * texture(_MainTex, texturePoint).rgb + fog.rgb * shade.a;
#endif
    pixel = vec4(light, 1.0);
}
#endif
