#pragma cull off
// What stands in the sun's way, and how far from it.

#ifdef VERTEX
void main()
{
    gl_Position = viewProjection * vec4(ToWorld(position), 1.0);
}
#else
out vec4 pixel;

void main()
{
    // Towards the map's edge a shadow fades, so that a car drives into it unnoticed.
    vec2 edge = abs(gl_FragCoord.xy / screen.xy * 2.0 - 1.0);
    float cover = 1.0 - smoothstep(0.75, 1.0, max(edge.x, edge.y));
    pixel = vec4(cover, gl_FragCoord.z * cover, 0.0, 1.0);
}
#endif
