#pragma blend alpha
#pragma depth read
#pragma offset -2
// Rubber on the road: darker where the tread's shoulders press, with gaps where the tyre hopped. v runs along the strip,
// half a metre for each metre.

VARYING vec4 tint;
VARYING vec2 along;

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    tint = color * _Color;
    tint.a *= 1.0 - FogAt(world);
    along = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
out vec4 pixel;

void main()
{
    float side = abs(along.x * 2.0 - 1.0);
    float tread = smoothstep(1.0, 0.85, side) * (0.7 + 0.3 * smoothstep(0.2, 0.7, side));
    float grooves = 0.85 + 0.15 * cos(along.x * 31.4);
    float hops = 0.88 + 0.12 * sin(along.y * 9.0 + sin(along.y * 3.7) * 2.0);
    pixel = vec4(tint.rgb, tint.a * tread * grooves * hops);
}
#endif
