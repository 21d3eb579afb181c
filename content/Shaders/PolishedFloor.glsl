#pragma blend alpha
// The workshop's floor: its colours as they are. Where alpha is below 1, what hangs below it shows as a mirror image.

VARYING vec4 tint;

#ifdef VERTEX
void main()
{
    tint = color * _Color;
    gl_Position = viewProjection * vec4(ToWorld(position), 1.0);
}
#else
out vec4 pixel;

void main()
{
    pixel = tint;
}
#endif
