#pragma cull off
#pragma depth off
// Marks the texels of a livery that some panels cover. What was there before is wiped when the vinyls are laid on.

#ifdef VERTEX
void main()
{
    gl_Position = vec4(uv1 * 2.0 - 1.0, 0.0, 1.0);
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(1.0);
}
#endif
