#pragma blend alpha
#pragma cull off
#pragma depth off
// The dark below a car, in the middle of the round picture of all that lies below the camera.

VARYING vec2 corner;

#ifdef VERTEX
void main()
{
    corner = position.xz;
    gl_Position = vec4(corner * 0.7, 0.0, 1.0);
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(0.0, 0.0, 0.0, 0.75 * (1.0 - smoothstep(0.4, 1.0, length(corner))));
}
#endif
