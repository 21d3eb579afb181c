#pragma cull off
#pragma depth off
#pragma default _Strength 0.35
// Copies a picture and darkens its edges.

VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    texturePoint = uv;
    gl_Position = vec4(position.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform float _Strength;
out vec4 pixel;

void main()
{
    vec2 fromMiddle = texturePoint - 0.5;
    float edge = dot(fromMiddle, fromMiddle) * 2.0;
    pixel = vec4(texture(_MainTex, texturePoint).rgb * (1.0 - _Strength * edge * edge * 1.6), 1.0);
}
#endif
