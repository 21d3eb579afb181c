// Colour as it is, without light or haze.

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
