#pragma blend add
#pragma cull off
#pragma depth read
// The glow around a car's lamps: faint when the sun is low, and flaring with _Intensity where the vertex colour's alpha says
// that it is a stop lamp. All four corners stand on the lamp, whose normal says where it shines to.

VARYING vec4 tint;
VARYING vec2 corner;

#ifdef VERTEX
uniform float _Intensity;

void main()
{
    vec3 lamp = ToWorld(position);
    vec3 toCamera = cameraPosition.xyz - lamp;
    float distance = length(toCamera);
    float dusk = smoothstep(0.32, 0.18, sunDirection.y);
    float strength = mix(dusk * 0.9, max(_Intensity * 0.85, dusk * 0.36), color.a);
    strength *= smoothstep(0.1, 0.7, dot(DirectionToWorld(normal), toCamera) / distance);
    float size = strength > 0.01 ? (0.2 + 0.2 * strength) * (1.0 + min(distance, 150.0) * 0.012) : 0.0;
    vec3 world = FaceCamera(lamp + toCamera * (0.35 / distance), uv * vec2(1.45, 0.9) * size, vec4(0.0));
    tint = vec4(color.rgb, strength * (1.0 - FogAt(lamp)));
    corner = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
out vec4 pixel;

void main()
{
    float cover = max(1.0 - length(corner), 0.0);
    cover *= cover;
    pixel = vec4(tint.rgb + cover * cover * 0.35, tint.a * cover);
}
#endif
