#pragma blend add
#pragma depth read
#pragma cull off
// The sun's disc and the glow around it.

VARYING vec2 corner;

#ifdef VERTEX
void main()
{
    const float size = 0.7;     // tangent of the angle that the glow reaches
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
    float fade = max(1.0 - r, 0.0);
    float disc = 1.0 - smoothstep(0.034, 0.039, r);
    float halo = fade * fade * fade;
    pixel = vec4(sun.rgb * (disc + 0.3 * halo + 0.35 * halo * halo * halo * halo), 1.0);
}
#endif
