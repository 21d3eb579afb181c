#pragma blend alpha
#pragma depth read
// A picture on a wall whose light is in its corners' colours. NEON: its outlines are tubes that shine.

VARYING vec3 tint;
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    tint = color.rgb;
    texturePoint = uv;
    gl_Position = viewProjection * vec4(ToWorld(position), 1.0);
}
#else
uniform sampler2D _MainTex;
out vec4 pixel;

void main()
{
#ifdef NEON
    float edge = textureLod(_MainTex, texturePoint, 2.3).a * 2.0 - 1.0;        // 0 on the outline
    float tube = 1.0 - edge * edge, halo = textureLod(_MainTex, texturePoint, 4.0).a;
    pixel = vec4(tint + tube * tube * tube * 0.55, min(tube * 1.5 + halo * 0.7, 1.0));
#else
    pixel = texture(_MainTex, texturePoint) * vec4(tint, 1.0);
#endif
}
#endif
