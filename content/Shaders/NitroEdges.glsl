#pragma blend alpha
#pragma cull off
#pragma depth off
// The edges of the picture while nitro burns: deep blue and, given the scene's image, smeared the way the world flies.

uniform vec4 _Rush;         // where the car is heading, how strong, how much of it smears
uniform vec4 _Mirror;       // from and to: a window that stays clear

VARYING float edge;         // 0 around the middle, 1 in the corners
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    edge = step(1.0, length(position.xy));
    texturePoint = position.xy * 0.5 + 0.5;
    gl_Position = vec4(position.xy, 0.0, 1.0);
}
#else
#ifdef HAS_MainTex
uniform sampler2D _MainTex;
#endif
out vec4 pixel;

void main()
{
    if (all(greaterThan(texturePoint, _Mirror.xy)) && all(lessThan(texturePoint, _Mirror.zw)))
        discard;
    const vec3 deep = vec3(0.01, 0.05, 0.17);
    float dark = edge * edge * (3.0 - 2.0 * edge) * 0.62 * _Rush.z;
#ifdef HAS_MainTex
    const int taps = 12;
    vec2 smear = (_Rush.xy * 0.5 + 0.5 - texturePoint) * edge * _Rush.z * _Rush.w * 0.16 / float(taps);
    vec3 sum = vec3(0.0);
    for (int i = 0; i < taps; ++i)
        sum += texture(_MainTex, texturePoint + smear * float(i)).rgb;
    pixel = vec4(mix(sum / float(taps), deep, dark), 1.0);
#else
    pixel = vec4(deep, dark);
#endif
}
#endif
