#pragma cull off
// The shadows on road and ground as the sun sees them: whatever stands on a ray has the shadow of its end.

VARYING vec3 point;

#ifdef VERTEX
uniform mat4 _SB_ShadowMatrix;

void main()
{
    vec4 world = vec4(ToWorld(position), 1.0);
    point = (_SB_ShadowMatrix * world).xyz;
    gl_Position = viewProjection * world;
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(BakeSunlight(point));
}
#endif
