#pragma blend alpha
#pragma cull off
#pragma depth read
// A picture that stands in the world, lit by nothing but in the haze. FACES_CAMERA turns it.

VARYING vec4 tint;
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
#ifdef FACES_CAMERA
    vec2 scale = vec2(length(vec3(place0.x, place1.x, place2.x)), length(vec3(place0.y, place1.y, place2.y)));
    world = FaceCamera(ToWorld(vec3(0.0)), position.xy * scale, vec4(0.0));
#endif
    tint = color * _Color;
    tint.rgb = mix(tint.rgb, fog.rgb, FogAt(world));
    texturePoint = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
uniform sampler2D _MainTex;
out vec4 pixel;

void main()
{
    pixel = tint * texture(_MainTex, texturePoint);
}
#endif
