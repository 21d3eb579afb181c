#pragma cull off
// A painted board, cut to the shape of its picture and bare metal from behind, or a flag. It can be read in any light.

VARYING vec4 shade;         // a: haze
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    vec3 front = DirectionToWorld(normal);
    shade = vec4(0.66 + 0.32 * (SkyLight(front) + SunLight(front)), FogAt(world));
    texturePoint = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform float isCloth;
out vec4 pixel;

void main()
{
    vec4 paint = texture(_MainTex, texturePoint);
    if (paint.a < 0.5)
        discard;
    vec3 back = isCloth > 0.5 ? paint.rgb * 0.85 : vec3(0.42, 0.43, 0.45);
    pixel = vec4(mix((gl_FrontFacing ? paint.rgb : back) * shade.rgb, fog.rgb, shade.a), 1.0);
}
#endif
