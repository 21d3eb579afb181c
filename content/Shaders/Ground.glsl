#pragma cull off
// The road, the land beside it and its grass: all that shadows fall on. The road has a picture; blades are seen from both sides.

#if defined(HAS_MainTex) && defined(FINE_SHADERS)
#define FINE_ASPHALT
#endif

VARYING vec3 shade;
#ifdef HAS_MainTex
VARYING vec3 texturePoint;  // z: haze
VARYING vec3 air;           // what the haze adds
#endif
#ifdef FINE_ASPHALT
VARYING vec3 fromCamera;
VARYING vec3 surface;       // its normal
VARYING vec3 horizon;       // the colour of the sky ahead
#endif
#ifdef SHADOW_MAP_ON
VARYING vec3 bakedPoint;    // z: the share of the light that a shadow takes
#endif
#ifdef SHADOWS
VARYING vec3 shadowPoint;   // for those of cars
#endif

#ifdef VERTEX
uniform vec4 _Global_RoadLightColor;
uniform float _ShadowMapShown;

void main()
{
    vec3 world = ToWorld(position);
    vec3 up = DirectionToWorld(normal);
    // Slopes keep some of the light of level ground, or one side of each hill would be glaring and the other black.
    vec3 light = SkyLight(up) + mix(SunLight(up), SunLight(vec3(0.0, 1.0, 0.0)), 0.35);
    float haze = FogAt(world);
#ifdef HAS_MainTex
#ifdef NIGHT_MODE_ON
    light = mix(light, _Global_RoadLightColor.rgb, _Global_RoadLightColor.a);
#endif
    shade = light * (1.0 - haze);
    texturePoint = vec3(uv, haze);
    air = fog.rgb * haze;
#else
    shade = mix(color.rgb * light, HazeTowards(world - cameraPosition.xyz), haze);
#endif
#ifdef FINE_ASPHALT
    fromCamera = world - cameraPosition.xyz;
    surface = up;
    horizon = OpenSky(reflect(normalize(fromCamera), up));
#endif
#ifdef SHADOW_MAP_ON
    bakedPoint = vec3(uv1, BakedShadowStrength(world) * _ShadowMapShown);
#endif
#ifdef SHADOWS
    shadowPoint = (shadowMatrix * vec4(world, 1.0)).xyz;
    shadowPoint.z += 6.0 * shadowRange.x;      // it throws none itself, so they may begin right at the tyres, without speckles
#endif
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform sampler2D _ShadowMap;
uniform vec4 _Global_RoadMarkingIllum;
out vec4 pixel;

#ifdef FINE_ASPHALT
uniform vec4 _RoadBlurFactors;
uniform float _Global_RoadPuddlesIntensity;
uniform float _Global_RoadReflectionsIntensity;

// Smeared over the way that flies by while a shutter is open. A piece is 100 m long.
vec3 Streaming(vec2 point)
{
    vec2 stride = vec2(0.0, 0.0028 * _RoadBlurFactors.x * _RoadBlurFactors.z);
    vec3 sum = vec3(0.0);
    for (int i = -2; i <= 2; ++i)
        sum += texture(_MainTex, point + stride * float(i)).rgb;
    return sum / 5.0;
}

// Long patches, the same at both ends of a piece. They gather towards the shoulders.
float Puddle(vec2 point)
{
    vec2 turn = point * 6.2832;
    float waves = sin(turn.y * 3.0 + sin(turn.x * 3.1) * 2.0) + sin(turn.x * 5.3 + sin(turn.y * 5.0) * 1.3) +
                  0.35 * sin(turn.y * 17.0 + turn.x * 11.0) + abs(point.x - 0.5) * 1.6;
    return smoothstep(1.0, 1.55, waves) * _Global_RoadPuddlesIntensity;
}

// Seen flat, asphalt mirrors the sky dully and carries a path of light to a low sun. Puddles mirror for real.
vec3 WithSheen(vec3 asphalt, float shadow)
{
    vec3 look = normalize(fromCamera), up = normalize(surface), mirror = reflect(look, up);
    float flatness = 1.0 - abs(dot(look, up)), grazing = flatness * flatness * flatness * flatness;
    float wet = Puddle(texturePoint.xy), clear = 1.0 - texturePoint.z;
    vec3 mirrored = WithSurroundings(horizon, mirror, 2.5 - 2.0 * wet);
    float sunlit = max(1.0 - shadow * 2.2, 0.0);       // what throws a shadow here also hides much of the sky
    float share = grazing * (0.15 * _Global_RoadReflectionsIntensity + 0.5 * wet) * (0.3 + 0.7 * sunlit) * clear;
    asphalt = mix(asphalt * (1.0 - 0.25 * wet), mirrored, share);
    vec3 off = (mirror - sunDirection.xyz) * vec3(1.0, 0.45, 1.0);
    float path = exp2(-dot(off, off) * (55.0 + 120.0 * wet)) * sunlit;
    return asphalt + sun.rgb * path * (0.08 + 0.18 * grazing) * (_Global_RoadReflectionsIntensity + 0.7 * wet) * clear;
}
#endif

void main()
{
    float shadow = 0.0;
#ifdef SHADOW_MAP_ON
    shadow = (1.0 - texture(_ShadowMap, bakedPoint.xy).r) * bakedPoint.z;
#endif
#ifdef SHADOWS
    shadow = max(shadow, 1.0 - Shadow(shadowPoint));
#endif
    vec3 light = shade * (1.0 - shadow * vec3(0.76, 0.7, 0.56));       // cool, since only the sky shines there
#ifdef HAS_MainTex
#ifdef FINE_ASPHALT
    vec3 paint = Streaming(texturePoint.xy);
#else
    vec3 paint = texture(_MainTex, texturePoint.xy).rgb;
#endif
#ifdef NIGHT_MODE_ON
    light += _Global_RoadMarkingIllum.rgb * clamp(paint.r * 6.0 - 4.2, 0.0, 1.0);      // only markings are that bright
#endif
    light = light * paint + air;
#endif
#ifdef FINE_ASPHALT
    light = WithSheen(light, shadow);
#endif
    pixel = vec4(light, 1.0);
}
#endif
