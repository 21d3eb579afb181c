#pragma blend alpha
#pragma cull off
#pragma depth read
// Particles that light falls on: smoke, dust, steam. Without a picture each is a soft ball.
// FADES_NEAR: they are gone before the camera reaches them, where they would hide the road and cost the most. They are
// also thin at the bottom, where the road would cut them off in a line.

VARYING vec4 tint;
VARYING vec2 texturePoint;
#ifdef FADES_NEAR
VARYING float height;       // metres above its middle
#endif

#ifdef VERTEX
void main()
{
    vec3 world = FaceCamera(ToWorld(position), uv1, tangent);
    vec3 light = SkyLight(vec3(0.0, 0.4, 0.0)) + sun.rgb * 0.45;
    float haze = FogAt(world);
    tint = color * _Color;
    tint.rgb = mix(tint.rgb * light, fog.rgb, haze);
    texturePoint = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
#ifdef FADES_NEAR
    float seen = smoothstep(1.6, 4.2, distance(ToWorld(position), cameraPosition.xyz));
    tint.a *= seen;
    height = world.y - ToWorld(position).y;
    if (seen == 0.0)
        gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
#endif
}
#else
#ifdef HAS_MainTex
uniform sampler2D _MainTex;
#endif
out vec4 pixel;

void main()
{
#ifdef HAS_MainTex
    pixel = tint * texture(_MainTex, texturePoint);
#else
    vec2 corner = texturePoint * 2.0 - 1.0;
    float cover = max(1.0 - dot(corner, corner), 0.0);
    pixel = vec4(tint.rgb, tint.a * cover * cover);
#endif
#ifdef FADES_NEAR
    pixel.a *= smoothstep(-0.2, 0.22, height);
#endif
}
#endif
