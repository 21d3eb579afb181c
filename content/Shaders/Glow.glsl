#pragma blend add
#pragma cull off
#pragma depth read
// What shines by itself: sparks, flames, lamps, beams of light. Without a picture it fades from the middle.

VARYING vec4 tint;
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    vec3 world = FaceCamera(ToWorld(position), uv1, tangent);
    tint = color * _Color;
    tint.a *= 1.0 - FogAt(world);
    texturePoint = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
#ifdef HAS_MainTex
uniform sampler2D _MainTex;
#endif
out vec4 pixel;

void main()
{
#ifdef HAS_MainTex
    pixel = tint * texture(_MainTex, texturePoint);
#else
    vec2 corner = texturePoint * 2.0 - 1.0;
    float cover = max(1.0 - dot(corner, corner), 0.0);
    pixel = vec4(tint.rgb + cover * cover * cover * 0.5, tint.a * cover * cover);
#endif
}
#endif
