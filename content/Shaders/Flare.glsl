#pragma blend add
#pragma cull off
#pragma depth read
#pragma default _Global_HaloStrength 1
// The glow around a lamp. uv: which corner; uv1: the way to it; uv2 and uv3: size and brightness near and far;
// tangent: the distance that is far, metres behind the lamp, the cosine from which it shines, whether it has rays.

VARYING vec4 tint;
VARYING vec3 corner;        // z: rays

#ifdef VERTEX
uniform float _Global_HaloStrength;

void main()
{
    vec3 lamp = ToWorld(position), toCamera = cameraPosition.xyz - lamp;
    float distance = length(toCamera), far = min(distance / tangent.x, 1.0);
    float facing = dot(DirectionToWorld(vec3(0.0, 0.0, 1.0)), toCamera) / distance;
    float brightness = mix(uv3.x, uv3.y, far) * smoothstep(tangent.z, tangent.z + 0.3, facing) * _Global_HaloStrength;
    float size = brightness > 0.0 ? mix(uv2.x, uv2.y, far) : 0.0;
    tint = vec4(color.rgb, color.a * brightness);
    corner = vec3(uv, tangent.w);
    gl_Position = viewProjection * vec4(FaceCamera(lamp - toCamera * (tangent.y / distance), uv1 * size, vec4(0.0)), 1.0);
}
#else
out vec4 pixel;

void main()
{
    float fade = max(1.0 - length(corner.xy), 0.0);
    float rays = max(1.0 - abs(corner.x * corner.y) * 60.0, 0.0) * corner.z;
    float cover = fade * fade * (fade + rays * 0.5);
    pixel = vec4(tint.rgb + cover * cover * 0.4, tint.a * cover);
}
#endif
