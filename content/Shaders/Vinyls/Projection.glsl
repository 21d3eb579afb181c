#pragma blend premultiplied
#pragma cull off
#pragma depth off
// Draws panels flat, where their second uvs say, with one to four vinyls thrown onto them. PASS_0 to PASS_7: two for each number
// of vinyls, of which the odd one is for pictures of three colours. _Matrix leads from the car's axes into a vinyl's box.
// A vinyl stays on what faces it more than _ClipMaskShift, a cosine; with _PassThrough it goes through the whole car.

#if defined(PASS_0) || defined(PASS_1)
#define SLOTS 1
#elif defined(PASS_2) || defined(PASS_3)
#define SLOTS 2
#elif defined(PASS_4) || defined(PASS_5)
#define SLOTS 3
#else
#define SLOTS 4
#endif

VARYING vec3 onCar;
VARYING vec3 outwards;

#ifdef VERTEX
void main()
{
    onCar = position;
    outwards = normal;
    gl_Position = vec4(uv1 * 2.0 - 1.0, 0.0, 1.0);
}
#else
uniform mat4 _Matrix0, _Matrix1, _Matrix2, _Matrix3;
uniform sampler2D _Tex0, _Tex1, _Tex2, _Tex3;
uniform float _PassThrough0, _PassThrough1, _PassThrough2, _PassThrough3;
uniform float _ClipMaskShift0, _ClipMaskShift1, _ClipMaskShift2, _ClipMaskShift3;
uniform vec4 _Color00, _Color01, _Color02, _Color03, _Color10, _Color11, _Color12, _Color13, _Color20, _Color21, _Color22, _Color23;
out vec4 pixel;

void LayOn(mat4 toBox, sampler2D picture, float passThrough, float clipMaskShift, vec4 first, vec4 second, vec4 third)
{
    vec3 point = (toBox * vec4(onCar, 1.0)).xyz;
    vec4 masks = texture(picture, point.xy + 0.5);
#if defined(PASS_1) || defined(PASS_3) || defined(PASS_5) || defined(PASS_7)
    vec4 color = (first * masks.r + second * masks.g + third * masks.b) / max(masks.r + masks.g + masks.b, 0.001);
#else
    vec4 color = first;
#endif
    float facing = -dot(normalize(outwards), normalize(vec3(toBox[0].z, toBox[1].z, toBox[2].z)));
    float reached = max(passThrough, step(abs(point.z), 0.5) * smoothstep(clipMaskShift, clipMaskShift + 0.05, facing));
    float cover = color.a * masks.a * reached * step(max(abs(point.x), abs(point.y)), 0.5);
    pixel = mix(pixel, vec4(color.rgb, 1.0), cover);
}

void main()
{
    pixel = vec4(0.0);
    LayOn(_Matrix0, _Tex0, _PassThrough0, _ClipMaskShift0, _Color00, _Color10, _Color20);
#if SLOTS > 1
    LayOn(_Matrix1, _Tex1, _PassThrough1, _ClipMaskShift1, _Color01, _Color11, _Color21);
#endif
#if SLOTS > 2
    LayOn(_Matrix2, _Tex2, _PassThrough2, _ClipMaskShift2, _Color02, _Color12, _Color22);
#endif
#if SLOTS > 3
    LayOn(_Matrix3, _Tex3, _PassThrough3, _ClipMaskShift3, _Color03, _Color13, _Color23);
#endif
}
#endif
