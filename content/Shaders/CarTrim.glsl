#pragma default _Finishing 0 0.5 1 1
// Wheels, brakes and other small things of a car, which have no skin. They are lit at their corners.
// The vertex colour times _Color is their colour; its alpha is their gloss.

VARYING vec3 tint;

#ifdef VERTEX
uniform vec4 _Finishing;    // as in Paint.glsl

// Only for tyres, in the axes of the wheel.
// 0: how much of it shows, the rim's radius, the sidewall's height, how far the tyre is pressed in
// 1: one over how far the sideways pull, the pull along the road and the bulge reach, and over the sidewall's height
// 2: the ground's plane.  3: where the tyre stands on it.  4, 5: how far it is pulled sideways and along the road there.
uniform vec4 _TireParams[6];

vec3 Squashed(vec3 point)
{
    float outwards = clamp((length(point.yz) - _TireParams[0].y) * _TireParams[1].w, 0.0, 1.0);
    vec3 near = max(1.0 - distance(point.yz, _TireParams[3].yz) * _TireParams[1].xyz, 0.0);
    vec3 moved = (_TireParams[4].xyz * near.x + _TireParams[5].xyz * near.y) * outwards;
    moved.x += sign(point.x) * max(_TireParams[0].w, 0.0) * near.z * 3.0 * outwards * (1.0 - outwards);
    moved -= _TireParams[2].xyz * min(dot(_TireParams[2].xyz, point + moved) + _TireParams[2].w, 0.0);
    return point + moved * _TireParams[0].x;
}

void main()
{
    vec3 world = ToWorld(_TireParams[0].x > 0.0 ? Squashed(position) : position);
    vec3 up = DirectionToWorld(normal);
    vec3 look = normalize(world - cameraPosition.xyz);
    vec3 mirror = reflect(look, up);
    float facing = max(-dot(look, up), 0.0);
    float gloss = color.a * (1.0 - _Finishing.x);
    vec3 own = color.rgb * _Color.rgb;
    vec3 around = mix(ground.rgb * 0.5, SkyColor(mirror), smoothstep(-0.25, 0.15, mirror.y));
    tint = own * (SkyLight(up) * 0.8 + 0.12 + facing * facing * 0.2 + SunLight(up) * 0.3);
    tint += (around * 0.22 + sun.rgb * pow(max(dot(mirror, sunDirection.xyz), 0.0), 10.0) * 0.3) * gloss *
            (own * _Finishing.y * 1.5 + 0.25 * color.g);
    tint *= 1.0 - 0.55 * GlobalShadow(world);
    tint = mix(tint, fog.rgb, FogAt(world));
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(tint, 1.0);
}
#endif
