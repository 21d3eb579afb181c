// Stands before every shader. VERTEX or FRAGMENT is set, and each keyword of the material as 1.
// These keywords matter only to shaders that call the function:
#pragma changes GlobalShadow GLOBAL_SHADOW_ON
#pragma changes WithSurroundings REALTIME_REFLECTIONS_ON REALTIME_REFLECTIONS_ONLY_UP
precision highp float;
precision highp int;
precision highp sampler2D;

layout(std140) uniform Frame
{
    mat4 view;              // the camera looks along minus z
    mat4 projection;
    mat4 viewProjection;
    mat4 shadowMatrix;
    vec4 cameraPosition;
    vec4 cameraRight;
    vec4 cameraUp;
    vec4 sunDirection;      // to the sun
    vec4 sun;
    vec4 sky;               // light from above
    vec4 ground;            // light from below
    vec4 fog;
    vec4 fogRange;          // linear: 1 / (end - start), start; exponential: z is the density
    vec4 skyTop;
    vec4 skyHorizon;
    vec4 shadowRange;       // x: how far behind its caster a shadow begins, which shadowMatrix already takes off
    vec4 screen;            // width, height, time in seconds, strength of shadows
};

#ifdef VERTEX
#define VARYING out
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 tangent;
layout(location = 3) in vec4 color;
layout(location = 4) in vec2 uv;
layout(location = 5) in vec2 uv1;
layout(location = 6) in vec2 uv2;
layout(location = 7) in vec2 uv3;
layout(location = 8) in vec4 place0;    // rows of the object's matrix
layout(location = 9) in vec4 place1;
layout(location = 10) in vec4 place2;
layout(location = 11) in vec4 _Color;

vec3 ToWorld(vec3 point)
{
    vec4 p = vec4(point, 1.0);
    return vec3(dot(place0, p), dot(place1, p), dot(place2, p));
}

vec3 DirectionToWorld(vec3 direction)
{
    return normalize(vec3(dot(place0.xyz, direction), dot(place1.xyz, direction), dot(place2.xyz, direction)));
}

// Moves a corner of something flat so that it faces the camera. `corner` is its way from the middle in metres. A flat thing
// with a direction (tangent.w is 1) turns only around that: corner.x goes to its side, corner.y along it.
vec3 FaceCamera(vec3 middle, vec2 corner, vec4 direction)
{
    if (direction.w < 0.5)
        return middle + cameraRight.xyz * corner.x + cameraUp.xyz * corner.y;
    vec3 side = cross(direction.xyz, middle - cameraPosition.xyz);
    return middle + side * (corner.x / max(length(side), 0.0001)) + direction.xyz * corner.y;
}
#else
#define VARYING in
#endif

#ifndef VERTEX
uniform sampler2D _NearShadows;     // seen from the sun; r: something is there, g: how far, times r

// 1: in the sun. Behind where it begins, a shadow is whole after 1/360 of the map's depth, which is 0.25 m.
float Shadow(vec3 point)
{
    vec2 caster = texture(_NearShadows, point.xy).rg;
    float behind = (point.z * caster.r - caster.g) * 360.0;
    return 1.0 - clamp(behind, 0.0, caster.r) * screen.w;
}
#endif

// 0: clear, 1: nothing but haze.
float FogAt(vec3 world)
{
    float distance = length(world - cameraPosition.xyz);
    float linear = clamp((distance - fogRange.y) * fogRange.x, 0.0, 1.0);
    float thick = 1.0 - exp(-distance * fogRange.z);
    return max(linear * linear * (3.0 - 2.0 * linear), thick) * fog.a;
}

vec3 SkyLight(vec3 normal)
{
    return mix(ground.rgb, sky.rgb, normal.y * 0.5 + 0.5);
}

vec3 SunLight(vec3 normal)
{
    return sun.rgb * max(dot(normal, sunDirection.xyz), 0.0);
}

// The sky's colour in a direction, without the sun; also what shiny things mirror.
vec3 SkyColor(vec3 direction)
{
    return mix(skyHorizon.rgb, skyTop.rgb, 1.0 - exp2(-max(direction.y, 0.0) * 5.0));
}

// Out of doors: for the sky, the horizon, the road and what lies beside it. Environment.h says what the values mean.

#ifdef VERTEX
uniform vec4 _Global_FogSkyMidColor;        // between horizon and top; a: how much of it shows
uniform float _Global_FogSkyMidColorPos;
uniform float _Global_FogSkyScale;
uniform vec4 _Global_FogParams;             // z: how far up the haze takes the sky's colour
uniform vec4 _SkyGlow;                      // what the horizon gains on the side of the sun

vec3 SkyGlow(vec3 direction)
{
    float toSun = 0.5 + 0.5 * dot(direction, sunDirection.xyz);
    toSun *= toSun;
    return _SkyGlow.rgb * toSun * toSun * exp2(-max(direction.y, 0.0) * 5.0);
}

vec3 OpenSky(vec3 direction)
{
    float height = max(direction.y, 0.0) * _Global_FogSkyScale;
    vec3 low = mix(skyHorizon.rgb, _Global_FogSkyMidColor.rgb, 1.0 - exp2(-height / max(_Global_FogSkyMidColorPos, 0.001)));
    vec3 banded = mix(low, skyTop.rgb, smoothstep(0.04, 0.6, height));
    return mix(SkyColor(direction), banded, _Global_FogSkyMidColor.a) + SkyGlow(direction);
}

// What far things melt into: the sky behind them.
vec3 HazeTowards(vec3 way)
{
    vec3 level = vec3(way.x, 0.0, way.z + 0.0001);
    float near = inversesqrt(dot(level, level));
    float rise = clamp(way.y * near * 9.0, 0.0, 1.0) * _Global_FogParams.z;
    return mix(fog.rgb, _Global_FogSkyMidColor.rgb, rise) + SkyGlow(level * near);
}

// Baked shadows

uniform float _Global_ShadowStrength;       // the light that a shadow leaves
uniform float _SB_Distance;

// They are gone well before the distance at which they are baked, so nobody sees one come.
float BakedShadowStrength(vec3 world)
{
    return clamp(3.0 - 3.6 * length(world - cameraPosition.xyz) / _SB_Distance, 0.0, 1.0) * (1.0 - _Global_ShadowStrength);
}

#ifdef GLOBAL_SHADOW_ON
uniform sampler2D _GlobalShadowMap;
uniform mat4 _GlobalShadowMtx;
#endif

// Of trees and bridges, on what moves below them. 0: in the sun.
float GlobalShadow(vec3 world)
{
#ifdef GLOBAL_SHADOW_ON
    vec2 point = (_GlobalShadowMtx * vec4(world, 1.0)).xy, fromMiddle = abs(point - 0.5);
    return (1.0 - textureLod(_GlobalShadowMap, point, 0.0).r) * step(max(fromMiddle.x, fromMiddle.y), 0.5) * BakedShadowStrength(world);
#else
    return 0.0;
#endif
}
#else

// While they are baked

uniform highp sampler2D _SB_DepthMap;       // rg: how far from the sun the nearest thing is, in 16 bits
uniform float _SB_Bias;

// 1: in the sun. The point comes from _SB_ShadowMatrix.
float BakeSunlight(vec3 point)
{
    vec2 size = vec2(textureSize(_SB_DepthMap, 0)), place = point.xy * size - 0.5, share = fract(place);
    vec2 corner = (floor(place) + 0.5) / size;
    const vec2 unpack = vec2(1.0, 1.0 / 255.0);
    vec4 nearest = vec4(dot(textureLod(_SB_DepthMap, corner, 0.0).rg, unpack),
                        dot(textureLodOffset(_SB_DepthMap, corner, 0.0, ivec2(1, 0)).rg, unpack),
                        dot(textureLodOffset(_SB_DepthMap, corner, 0.0, ivec2(0, 1)).rg, unpack),
                        dot(textureLodOffset(_SB_DepthMap, corner, 0.0, ivec2(1, 1)).rg, unpack));
    vec4 lit = step(min(point.z - 0.5 - _SB_Bias, 1.0), nearest);
    return mix(mix(lit.x, lit.y, share.x), mix(lit.z, lit.w, share.x), share.y);
}

// Reflections

#ifdef REALTIME_REFLECTIONS_ON
uniform sampler2D _Global_UpReflectionTex;
uniform sampler2D _Global_DownReflectionTex;
uniform float _Global_RealtimeReflectionIntensity;
#endif

// Lays what stands around the camera over `behind`, the sky or earth that a mirror would show otherwise. Blur 0 is sharp.
vec3 WithSurroundings(vec3 behind, vec3 direction, float blur)
{
#ifdef REALTIME_REFLECTIONS_ON
    vec2 point = direction.xz / (1.0 + abs(direction.y)) * 0.48;
    vec4 seen = textureLod(_Global_UpReflectionTex, 0.5 + point * vec2(1.0, -1.0), blur);
#ifdef REALTIME_REFLECTIONS_ONLY_UP
    seen *= smoothstep(-0.1, 0.0, direction.y);
#else
    seen = mix(textureLod(_Global_DownReflectionTex, 0.5 + point, blur), seen, smoothstep(-0.02, 0.02, direction.y));
#endif
    seen *= _Global_RealtimeReflectionIntensity;
    return behind * (1.0 - seen.a) + seen.rgb;
#else
    return behind;
#endif
}
#endif
