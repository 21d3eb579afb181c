#pragma cull off
// What stands in the sun's way, and how far from it.

#ifdef VERTEX
void main()
{
    gl_Position = viewProjection * vec4(ToWorld(position), 1.0);
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(1.0, gl_FragCoord.z, 0.0, 1.0);
}
#endif
