#pragma cull off
#pragma depth off
// Spreads a mesh out by its second UV set and paints its shadows. r: sunlight; a: the mesh is here.

VARYING vec4 point;         // w: across the map, -1 to 1

#ifdef VERTEX
uniform mat4 _SB_ShadowMatrix;

void main()
{
    point = vec4((_SB_ShadowMatrix * vec4(ToWorld(position), 1.0)).xyz, uv1.x * 2.0 - 1.0);
    gl_Position = vec4(uv1 * 2.0 - 1.0, 0.0, 1.0);
}
#else
out vec4 pixel;

void main()
{
    // The map's sides stand for all the land beyond it.
    pixel = vec4(max(BakeSunlight(point.xyz), smoothstep(0.85, 0.98, abs(point.w))), 0.0, 0.0, 1.0);
}
#endif
