#pragma default _Gloss 1
#pragma default _Finishing 0 0.5 1 1
// A car: paint, glass, trim and lamps, as its skin says (carmodel/CarSkin.h). Without a skin all of it is paint.
// _Intensity: how brightly the stop lamps burn.
// PAINT_TYPES: _Finishing is roughness, metalness and clear coat; _SecondColor shows on the flanks, as strongly as its alpha.
// LIVERY: _LiveryTexture lies on the paint. It is laid out by the second uvs, with colours multiplied by alpha; or, where there
// is a _LiveryMatrix, it is a plain picture that is thrown onto both sides and reads from left to right on each.

flat VARYING vec4 paint;    // a: haze
VARYING vec4 up;            // w: how much light gets there
VARYING vec3 fromCamera;

#ifdef HAS_MainTex
VARYING vec2 texturePoint;
#endif
#ifdef SHADOWS
VARYING vec3 shadowPoint;
#endif
#ifdef LIVERY
VARYING vec3 liveryPoint;   // z: above 0 on the sides
uniform vec4 _LiveryMatrix;
uniform vec4 _LiveryTranslate;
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
#ifdef LIVERY
    vec2 thrown = vec2(dot(_LiveryMatrix.xy, position.zy), dot(_LiveryMatrix.zw, position.zy)) + _LiveryTranslate.xy;
    liveryPoint = _LiveryMatrix == vec4(0.0) ? vec3(uv1, 1.0)
                                             : vec3(position.x < 0.0 ? 1.0 - thrown.x : thrown.x, thrown.y, abs(position.x) - 0.5);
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
#ifdef PAINT_TYPES
uniform vec4 _Finishing;
uniform vec4 _SecondColor;
#endif
#ifdef LIVERY
uniform sampler2D _LiveryTexture;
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

    vec3 coat = paint.rgb;
    float flakes = 1.0, chrome = 0.0;
#ifdef PAINT_TYPES
    coat = mix(coat, _SecondColor.rgb, _SecondColor.a * (1.0 - facing * facing));
    flakes = mix(1.0, min(_Finishing.y * 2.0, 1.2), skin.a);
    chrome = max(_Finishing.y * 2.5 - 1.5, 0.0) * skin.a;
    finish.r *= mix(1.0, _Finishing.z * (1.0 - 0.5 * _Finishing.x), skin.a);
#endif
#ifdef LIVERY
    vec4 livery = texture(_LiveryTexture, liveryPoint.xy) * step(0.0, liveryPoint.z);
    if (_LiveryMatrix != vec4(0.0))
    {
        livery *= vec4(livery.aaa, 1.0) * step(max(abs(liveryPoint.x - 0.5), abs(liveryPoint.y - 0.5)), 0.5);
        skin = mix(skin, vec4(0.0, 0.0, 0.0, 1.0), livery.a);      // lettering must be read, so it covers stripes and roundels too
    }
    coat = coat * (1.0 - livery.a) + livery.rgb;
#endif

    // Metal flakes throw light back: bright where one looks straight at them and around the sun's image, dark on the flanks.
    float toSun = max(dot(mirror, sunDirection.xyz), 0.0);
    float halo = toSun * toSun;
    halo *= halo;
    halo *= halo;
    vec3 light = SkyLight(normal) * 0.95 + 0.16 + mix(0.15, facing * facing * 0.3, flakes) +
                 (SunLight(normal) * 0.44 + sun.rgb * halo * 0.3 * flakes) * lit;
    vec3 color = (skin.rgb + skin.a * coat * 0.92) * light * up.w;
    color = mix(color, skin.rgb, finish.g);

    // The clear coat
    float grazing = (1.0 - facing) * (1.0 - facing);
    float gloss = finish.r * _Gloss * up.w;
    float strength = gloss * (0.13 + 0.42 * grazing * grazing + finish.a * (0.1 + 0.25 * grazing));
#ifdef REALTIME_REFLECTIONS_ON
    strength = min(strength * 1.6, 0.75);               // there is more to see in it
#endif
    mirror.y = mix(mirror.y, abs(mirror.y) + 0.1, finish.a * finish.a);     // even an upright window shows the sky
    vec3 mirrored = Mirrored(mirror);
    color = mix(color, coat * (mirrored * 1.25 + 0.08), chrome * 0.85);
    color = color * (1.0 - strength * 0.8) + mirrored * strength;
    color += (sun.rgb + 0.3) * (smoothstep(0.996, 0.9992, toSun) * 0.8 + halo * halo * halo * 0.16) * gloss * lit;

    color += finish.b * _Intensity * vec3(1.0, 0.3 * finish.b * finish.b, 0.2 * finish.b * finish.b);
    pixel = vec4(mix(color, fog.rgb, paint.a), 1.0);
}
#endif
