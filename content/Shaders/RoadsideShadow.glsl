#pragma cull off
// Lays a thing flat along the sun's rays. The highest one stays. It counts as uv1.x metres lower than it is.

#ifdef VERTEX
void main()
{
    vec3 point = RoadsideShadowPoint(ToWorld(position));
    gl_Position = vec4(point.xy * 2.0 - 1.0, 1.0 - 2.0 * (point.z - uv1.x / 64.0), 1.0);
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(1.0, 1.0 - gl_FragCoord.z, 0.0, 1.0);
}
#endif
