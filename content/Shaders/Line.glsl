#pragma blend alpha
#pragma cull off
#pragma depth read
// A ribbon that turns its flat side to the camera.

VARYING vec4 tint;
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    vec3 world = FaceCamera(ToWorld(position), uv1, tangent);
    tint = color * _Color;
    tint.rgb = mix(tint.rgb, fog.rgb, FogAt(world));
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
    pixel = tint;
#ifdef HAS_MainTex
    pixel *= texture(_MainTex, texturePoint);
#endif
}
#endif
