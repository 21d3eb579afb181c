#pragma cull off
// Stands around the camera, as far away as anything can be, just before the sky. Points further out lie behind nearer ones.

VARYING vec3 shade;

#ifdef VERTEX
void main()
{
    shade = color.rgb;
    vec4 place = projection * vec4(mat3(view) * position, 1.0);
    gl_Position = vec4(place.xy, place.w * (0.99999 + 0.000002 * length(position.xz)), place.w);
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(shade, 1.0);
}
#endif
