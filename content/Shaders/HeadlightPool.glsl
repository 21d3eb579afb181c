#pragma blend premultiplied
#pragma cull off
#pragma depth read
#pragma offset -2
// The light that headlamps throw onto the road: a fan on a square that begins at the bumper, where its z is 0.5 behind its middle.

flat VARYING vec4 tint;
VARYING vec2 onPool;        // x: across, -1 to 1; y: from the bumper, 0 to 1

#ifdef VERTEX
void main()
{
    float ahead = position.z + 0.5;
    float lift = 0.6 * ahead;       // metres; or a road that rises or banks would cut it off
    vec3 world = ToWorld(vec3(position.x * mix(0.35, 1.0, ahead), lift, position.z));
    tint = vec4(_Color.rgb, _Color.a * (1.0 - FogAt(world)));
    onPool = vec2(position.x * 2.0 * mix(0.35, 1.0, ahead), ahead);
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
out vec4 pixel;

void main()
{
    float aside = onPool.x / mix(0.35, 1.0, onPool.y), cover = max(1.0 - aside * aside, 0.0);
    float lit = tint.a * cover * cover * smoothstep(0.0, 0.15, onPool.y) * smoothstep(1.0, 0.2, onPool.y);
    pixel = vec4(tint.rgb * 1.25, 1.0) * lit;          // added in full, it would burn the markings out of pale asphalt
}
#endif
