#pragma blend alpha
#pragma cull off
#pragma depth off
// A vinyl in its colours, for an Image on a screen.

VARYING vec4 tint;
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    tint = color;
    texturePoint = uv;
    gl_Position = viewProjection * vec4(position, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _Color0, _Color1, _Color2;
out vec4 pixel;

void main()
{
    vec4 masks = texture(_MainTex, texturePoint);
#ifdef LIVERY_UI_LAYER_3COLORS
    pixel = tint * (_Color0 * masks.r + _Color1 * masks.g + _Color2 * masks.b) / max(masks.r + masks.g + masks.b, 0.001);
#else
    pixel = tint * _Color0;
#endif
    pixel.a *= masks.a;
}
#endif
