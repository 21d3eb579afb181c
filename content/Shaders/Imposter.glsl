#pragma cull off
// The card that stands in for a far road piece. Its picture is clear grey where the piece is not, and has no haze yet.

VARYING vec4 haze;
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    haze = vec4(HazeTowards((world - cameraPosition.xyz) * vec3(1.0, 0.0, 1.0)), FogAt(world));
    texturePoint = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
uniform sampler2D _MainTex;
out vec4 pixel;

void main()
{
    vec4 seen = texture(_MainTex, texturePoint);
    if (seen.a < 0.3)       // rather a little too large than a crack to the next piece
        discard;
    pixel = vec4(mix((seen.rgb - 0.5 * (1.0 - seen.a)) / seen.a, haze.rgb, haze.a), 1.0);
}
#endif
