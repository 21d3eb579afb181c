#pragma cull off
#pragma depth off
// Softens a map by one pixel to each side.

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
    vec2 apart = 0.6 / screen.xy;
    pixel = (texture(_MainTex, texturePoint + apart) + texture(_MainTex, texturePoint + vec2(apart.x, -apart.y)) +
             texture(_MainTex, texturePoint - apart) + texture(_MainTex, texturePoint - vec2(apart.x, -apart.y))) / 4.0;
}
#endif
