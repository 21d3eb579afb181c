#pragma cull off
#pragma depth off
// A whole picture onto another one.

VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    texturePoint = uv;
    gl_Position = vec4(position.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
out vec4 pixel;

void main()
{
    pixel = texture(_MainTex, texturePoint);
}
#endif
