#pragma cull off
// A painted board, cut to the shape of its picture and bare metal from behind. It can be read in any light.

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
out vec4 pixel;

void main()
{
    vec4 paint = texture(_MainTex, texturePoint);
    if (paint.a < 0.5)
        discard;
    pixel = vec4(mix((gl_FrontFacing ? paint.rgb : vec3(0.42, 0.43, 0.45)) * shade.rgb, fog.rgb, shade.a), 1.0);
}
#endif
