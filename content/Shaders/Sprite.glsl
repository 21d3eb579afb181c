#pragma blend alpha
#pragma cull off
#pragma depth read
// A picture that stands in the world, lit by nothing but in the haze.

VARYING vec4 tint;
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    tint = color * _Color;
    tint.rgb = mix(tint.rgb, fog.rgb, FogAt(world));
    texturePoint = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
uniform sampler2D _MainTex;
out vec4 pixel;

void main()
{
    pixel = tint * texture(_MainTex, texturePoint);
}
#endif
