#pragma blend light
#pragma cull off
#pragma depth read
#pragma offset -2
// The spot of a street lamp on the road: a flare's mesh (see Flare.glsl) that lies in its object's plane.

VARYING vec4 tint;
VARYING vec2 corner;

#ifdef VERTEX
uniform vec4 _Global_RoadLightQuadColor;

void main()
{
    vec3 world = ToWorld(position + vec3(uv1 * uv2.x, tangent.y));
    tint = color * _Global_RoadLightQuadColor;
    tint.a *= mix(uv3.x, uv3.y, min(length(world - cameraPosition.xyz) / tangent.x, 1.0));
    corner = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
out vec4 pixel;

void main()
{
    float cover = max(1.0 - dot(corner, corner), 0.0);
    pixel = vec4(tint.rgb * (tint.a * 1.7 * cover * cover), 1.0);     // added instead, it would hide the markings
}
#endif
