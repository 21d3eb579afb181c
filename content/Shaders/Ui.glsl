#pragma blend alpha
#pragma cull off
#pragma depth off
// Pictures, plain colour and glyphs of the interface. GLYPH: the texture's red is how much of the pixel is covered.

VARYING vec4 tint;
VARYING vec2 texturePoint;
VARYING vec2 maskPoint;

uniform vec4 _MaskRect;     // x, y, 1 / width, 1 / height in pixels

#ifdef VERTEX
void main()
{
    tint = color;
    texturePoint = uv;
    maskPoint = (position.xy - _MaskRect.xy) * _MaskRect.zw;
    gl_Position = viewProjection * vec4(position, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform sampler2D _MaskTex;
out vec4 pixel;

void main()
{
#ifdef GLYPH
    pixel = vec4(tint.rgb, tint.a * texture(_MainTex, texturePoint).r);
#else
    pixel = tint * texture(_MainTex, texturePoint);
#endif
#ifdef GREY
    pixel.rgb = vec3(dot(pixel.rgb, vec3(0.3, 0.59, 0.11)));
#endif
#ifdef MASK
    pixel.a *= texture(_MaskTex, maskPoint).a;
#endif
}
#endif
