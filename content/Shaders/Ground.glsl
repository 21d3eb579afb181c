#pragma cull off
// The road, the land beside it and its grass: all that shadows fall on. The road has a picture; blades are seen from both sides.

VARYING vec3 shade;
#ifdef HAS_MainTex
VARYING vec3 texturePoint;  // z: haze
#endif
#ifdef ROADSIDE_SHADOWS
VARYING vec4 roadsidePoint;
#endif
#ifdef SHADOWS
VARYING vec3 shadowPoint;   // for those of cars
#endif

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    vec3 up = DirectionToWorld(normal);
    // Slopes keep some of the light of level ground, or one side of each hill would be glaring and the other black.
    vec3 light = SkyLight(up) + mix(SunLight(up), SunLight(vec3(0.0, 1.0, 0.0)), 0.35);
    float haze = FogAt(world);
#ifdef HAS_MainTex
#ifdef NIGHT_MODE_ON
    light = mix(light, vec3(1.0, 0.95, 0.92), 0.45);                   // markings throw the light of lamps back
#endif
    shade = light * (1.0 - haze);
    texturePoint = vec3(uv, haze);
#else
    shade = mix(color.rgb * light, HazeTowards(world - cameraPosition.xyz), haze);
#endif
#ifdef ROADSIDE_SHADOWS
    roadsidePoint = RoadsideShadowAt(world);
#endif
#ifdef SHADOWS
    shadowPoint = (shadowMatrix * vec4(world, 1.0)).xyz;
    shadowPoint.z += 6.0 * shadowRange.y;      // it throws none itself, so they may begin right at the tyres, without speckles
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
    float shadow = 0.0;
#ifdef ROADSIDE_SHADOWS
    shadow = RoadsideShadow(roadsidePoint);
#endif
#ifdef SHADOWS
    shadow = max(shadow, 1.0 - Shadow(shadowPoint));
#endif
    vec3 light = shade * (1.0 - shadow * vec3(0.76, 0.7, 0.56));       // cool, since only the sky shines there
#ifdef HAS_MainTex
    light = light * texture(_MainTex, texturePoint.xy).rgb + fog.rgb * texturePoint.z;
#endif
    pixel = vec4(light, 1.0);
}
#endif
