#pragma cull off
#pragma depth off
// One of four side views becomes its quarter of a round picture: straight up in the middle, the horizon at the edge.

VARYING vec2 place;

#ifdef VERTEX
void main()
{
    place = position.xy;
    gl_Position = vec4(position.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _Side;         // where this view looks
out vec4 pixel;

void main()
{
    float r = dot(place, place);
    vec3 direction = vec3(2.0 * place.x, 1.0 - r, 2.0 * place.y) / (1.0 + r);
    float ahead = dot(direction, _Side.xyz);
    float right = dot(direction, vec3(_Side.z, 0.0, -_Side.x));
    if (ahead < abs(right) - 0.001)
        discard;
    vec2 seen = vec2(right, direction.y) / max(ahead, 0.0001);
    pixel = seen.y < 1.0 ? texture(_MainTex, seen * 0.5 + 0.5) : vec4(SkyColor(direction), 1.0);
}
#endif
