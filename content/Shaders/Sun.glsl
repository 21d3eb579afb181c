#pragma blend add
#pragma depth read
#pragma cull off
// The sun's disc with a small glow.

VARYING vec2 corner;

#ifdef VERTEX
void main()
{
    const float size = 0.09;
    vec3 side = normalize(cross(vec3(0.0, 1.0, 0.001), sunDirection.xyz));
    vec3 top = cross(sunDirection.xyz, side);
    corner = position.xz;
    vec3 direction = sunDirection.xyz + (side * corner.x + top * corner.y) * size;
    vec4 place = projection * vec4(mat3(view) * direction, 1.0);
    gl_Position = place.xyww;
}
#else
out vec4 pixel;

void main()
{
    float r = length(corner);
    float glow = 1.0 - smoothstep(0.0, 1.0, r);
    float disc = 1.0 - smoothstep(0.24, 0.28, r);
    pixel = vec4(sun.rgb * (disc + glow * glow * 0.35), 1.0);
}
#endif
