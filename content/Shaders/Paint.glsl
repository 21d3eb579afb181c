#pragma default _Gloss 1
// A car: paint, glass, trim and lamps, as its skin says (carmodel/CarSkin.h). Without a skin all of it is paint.
// _Intensity: how brightly the stop lamps burn.

flat VARYING vec4 paint;    // a: haze
VARYING vec4 up;            // w: how much light gets there
VARYING vec3 fromCamera;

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
    paint = vec4(_Color.rgb, FogAt(world));
    up = vec4(DirectionToWorld(normal), color.g);
    up.w *= 1.0 - 0.55 * GlobalShadow(world);
    fromCamera = world - cameraPosition.xyz;
#ifdef HAS_MainTex
    texturePoint = uv;
#endif
#ifdef SHADOWS
    shadowPoint = (shadowMatrix * vec4(world, 1.0)).xyz;
#endif
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
uniform float _Gloss;
uniform float _Intensity;
#ifdef HAS_MainTex
uniform sampler2D _MainTex;
uniform sampler2D _Finish;
#endif
#ifdef HAS_Reflection
uniform sampler2D _Reflection;
#endif
out vec4 pixel;

float Wave(float x)         // 0 to 1 and back, once a unit
{
    return smoothstep(0.0, 0.5, abs(fract(x) - 0.5));
}

// The sky with a few long clouds over a dark skyline: their edges are what makes a thing look polished.
vec3 Mirrored(vec3 direction)
{
#ifdef HAS_Reflection
    vec3 above = texture(_Reflection, direction.xz / (1.0 + max(direction.y, 0.0)) * 0.5 + 0.5).rgb;
#else
    vec3 above = SkyColor(direction * 0.7);
#endif
    float cloud = smoothstep(0.55, 0.9, Wave(direction.x * 1.1 + direction.z * 0.8 + direction.y * 0.6));
    above = mix(above, skyHorizon.rgb * 0.6 + 0.45, cloud * 0.45);
    float skyline = direction.y - 0.05 * Wave(direction.x * 2.3 + direction.z * 1.7);
    vec3 earth = ground.rgb * (0.2 + min(-skyline, 0.5) * 1.2);
    return WithSurroundings(mix(earth, above, smoothstep(-0.025, 0.025, skyline)), direction, 0.5);
}

void main()
{
    vec3 normal = normalize(up.xyz);
    vec3 look = normalize(fromCamera);
    vec3 mirror = reflect(look, normal);
    float facing = max(-dot(look, normal), 0.0);
#ifdef HAS_MainTex
    float sharper = min(facing * 4.0 - 2.6, -0.6);      // or a roof, seen flat, would blur into its neighbours in the skin
    vec4 skin = texture(_MainTex, texturePoint, sharper);
    vec4 finish = texture(_Finish, texturePoint, sharper);
#else
    vec4 skin = vec4(0.0, 0.0, 0.0, 1.0);
    vec4 finish = vec4(1.0, 0.0, 0.0, 0.0);
#endif
    float lit = 1.0;
#ifdef SHADOWS
    lit = Shadow(shadowPoint);
#endif

    // Metal flakes throw light back: bright where one looks straight at them and around the sun's image, dark on the flanks.
    float toSun = max(dot(mirror, sunDirection.xyz), 0.0);
    float halo = toSun * toSun;
    halo *= halo;
    halo *= halo;
    vec3 light = SkyLight(normal) * 0.95 + 0.16 + facing * facing * 0.3 + (SunLight(normal) * 0.44 + sun.rgb * halo * 0.3) * lit;
    vec3 color = (skin.rgb + skin.a * paint.rgb * 0.92) * light * up.w;
    color = mix(color, skin.rgb, finish.g);

    // The clear coat
    float grazing = (1.0 - facing) * (1.0 - facing);
    float gloss = finish.r * _Gloss * up.w;
    float strength = gloss * (0.13 + 0.42 * grazing * grazing + finish.a * (0.1 + 0.25 * grazing));
    mirror.y = mix(mirror.y, abs(mirror.y) + 0.1, finish.a * finish.a);     // even an upright window shows the sky
    color = color * (1.0 - strength * 0.8) + Mirrored(mirror) * strength;
    color += (sun.rgb + 0.3) * (smoothstep(0.996, 0.9992, toSun) * 0.8 + halo * halo * halo * 0.16) * gloss * lit;

    color += finish.b * _Intensity * vec3(1.0, 0.3 * finish.b * finish.b, 0.2 * finish.b * finish.b);
    pixel = vec4(mix(color, fog.rgb, paint.a), 1.0);
}
#endif
