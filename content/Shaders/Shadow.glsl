#pragma offset 2
// How far things are from the sun; nothing but depth.

#ifdef VERTEX
void main()
{
    gl_Position = viewProjection * vec4(ToWorld(position), 1.0);
}
#else
void main()
{
}
#endif
