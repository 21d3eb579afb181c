#pragma cull off
#pragma depth off
// Lets a map grow past the edges of its mesh, or they would show as seams. Those of our pieces all run along the road.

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
    vec2 aside = vec2(2.0 / screen.x, 0.0);
    vec2 sum = texture(_MainTex, texturePoint).ra * 255.0 + texture(_MainTex, texturePoint + aside).ra +
               texture(_MainTex, texturePoint - aside).ra;
    pixel = vec4(sum.y > 0.0 ? sum.x / sum.y : 1.0);
}
#endif
