// Stands around the camera, as far away as anything can be, just before the sky. uv.x tells what lies behind what, from 0 to 1;
// alpha is what the haze leaves of a colour.

VARYING vec3 shade;

#ifdef VERTEX
uniform vec4 _FogColor;

void main()
{
    vec3 light = SkyLight(normal) + sun.rgb * max(dot(normal, sunDirection.xyz) * 0.65 + 0.15, 0.0);
    // The air before mountains is bluer than that at their feet.
    vec3 air = OpenSky(normalize(vec3(position.x, min(max(position.y, 0.0) * 1.2, 24.0), position.z)));
    shade = mix(mix(air, _FogColor.rgb, _FogColor.a), color.rgb * _Color.rgb * light, color.a);
    vec4 place = projection * vec4(mat3(view) * position, 1.0);
    gl_Position = vec4(place.xy, place.w * (0.9999 + 0.00009 * uv.x), place.w);
}
#else
out vec4 pixel;

void main()
{
    pixel = vec4(shade, 1.0);
}
#endif
