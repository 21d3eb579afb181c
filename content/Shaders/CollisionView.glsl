#pragma blend alpha
#pragma depth read
#pragma offset -4
// For developers: a green veil with a grid of two metres, on what cars collide with.

VARYING vec3 world;

#ifdef VERTEX
void main()
{
    world = ToWorld(position);
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
out vec4 pixel;

void main()
{
    vec2 fromLine = abs(fract(world.xz / 2.0) - 0.5);
    pixel = vec4(0.1, 1.0, 0.4, min(fromLine.x, fromLine.y) < 0.03 ? 0.9 : 0.3);
}
#endif
