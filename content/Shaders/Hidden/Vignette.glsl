#pragma blend premultiplied
#pragma cull off
#pragma depth off
// A ring along the edges of the picture: it darkens them, and the sun lights the dust on the lens there.

VARYING vec3 place;         // on the picture; z: 0 on the inner edge, 1 in the corners

#ifdef VERTEX
void main()
{
    place = vec3(position.xy * 0.5 + 0.5, uv.x);
    gl_Position = vec4(position.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform sampler2D _BrightnessTex;
uniform float _LensDirtAmount;
uniform float _VignetteAmount;
out vec4 pixel;

void main()
{
    pixel = vec4(0.0, 0.0, 0.0, place.z * place.z * (2.0 - place.z) * _VignetteAmount);
#ifdef HAS_BrightnessTex
    float dirt = texture(_MainTex, place.xy).r * texture(_BrightnessTex, vec2(0.5)).r;
    pixel.rgb = sun.rgb * dirt * min(place.z * 3.0, 1.0) * _LensDirtAmount;
#endif
}
#endif
