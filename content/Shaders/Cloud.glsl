#pragma blend alpha
#pragma depth read
// Lies on the sky, behind everything else. Low clouds are far away and melt into it.

VARYING vec4 shade;

#ifdef VERTEX
void main()
{
    vec3 direction = normalize(position);
    vec3 paint = color.rgb + SkyGlow(direction) * 0.7;
    shade = vec4(mix(OpenSky(direction), paint, clamp(0.25 + direction.y * 4.5, 0.0, 0.95)), color.a);
    vec4 place = projection * vec4(mat3(view) * position, 1.0);
    gl_Position = place.xyww;
}
#else
out vec4 pixel;

void main()
{
    pixel = shade;
}
#endif
