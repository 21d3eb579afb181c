#pragma depth read
#pragma cull off
// A ball around the camera, as far away as anything can be.

VARYING vec3 shade;

#ifdef VERTEX
void main()
{
    shade = OpenSky(position);
    vec4 place = projection * vec4(mat3(view) * position, 1.0);
    gl_Position = place.xyww;
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(shade, 1.0);
}
#endif
