// Stands before every shader. VERTEX or FRAGMENT is set, and each keyword of the material as 1.
precision highp float;
precision highp int;
precision mediump sampler2D;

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
    vec4 shadowRange;       // how quickly a shadow begins behind its caster, and from where on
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

// 1: in the sun.
float Shadow(vec3 point)
{
    vec2 caster = texture(_NearShadows, point.xy).rg;
    float behind = ((point.z - shadowRange.y) * caster.r - caster.g) * shadowRange.x;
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

// Out of doors: for the sky, the horizon, the road and what lies beside it.

#ifdef VERTEX
uniform vec4 _SkyMid;       // between horizon and top; a: how much of it shows
uniform vec4 _SkyGlow;      // what the horizon gains on the side of the sun

vec3 SkyGlow(vec3 direction)
{
    float toSun = 0.5 + 0.5 * dot(direction, sunDirection.xyz);
    toSun *= toSun;
    return _SkyGlow.rgb * toSun * toSun * exp2(-max(direction.y, 0.0) * 5.0);
}

vec3 OpenSky(vec3 direction)
{
    float height = max(direction.y, 0.0);
    vec3 banded = mix(mix(skyHorizon.rgb, _SkyMid.rgb, 1.0 - exp2(-height * 13.0)), skyTop.rgb, smoothstep(0.04, 0.6, height));
    return mix(SkyColor(direction), banded, _SkyMid.a) + SkyGlow(direction);
}

// What far things melt into: the horizon behind them.
vec3 HazeTowards(vec3 way)
{
    return fog.rgb + SkyGlow(normalize(vec3(way.x, 0.0, way.z + 0.0001)));
}

uniform vec4 _RoadsideShadowPlace;      // the middle of the map; w: 1 / its width
uniform vec4 _RoadsideShadowSun;        // xz: how far a shadow moves for each metre of height; w: its strength

// xy: on the map, z: height; all from 0 to 1.
vec3 RoadsideShadowPoint(vec3 world)
{
    vec3 way = world - _RoadsideShadowPlace.xyz;
    return vec3((way.xz + _RoadsideShadowSun.xz * way.y) * _RoadsideShadowPlace.w, way.y / 64.0) + 0.5;
}

// The point, and in w the share of the light that a shadow would take: none at the edge of the map.
vec4 RoadsideShadowAt(vec3 world)
{
    vec3 point = RoadsideShadowPoint(world);
    vec2 fromMiddle = abs(point.xy - 0.5);
    return vec4(point, clamp((0.47 - max(fromMiddle.x, fromMiddle.y)) * 8.0, 0.0, 1.0) * _RoadsideShadowSun.w);
}
#endif

uniform sampler2D _RoadsideShadows;     // r: something stands in the sun's way; g: how high, times r

// 0: in the sun.
float RoadsideShadow(vec4 point)
{
    vec2 caster = texture(_RoadsideShadows, point.xy).rg;
    return clamp((caster.g - (point.z - 0.008) * caster.r) * 90.0, 0.0, caster.r) * point.w;
}
