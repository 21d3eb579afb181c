#pragma cull off
// How far from the sun a thing is, in 16 bits. It counts as uv1.x metres lower along the rays than it is.

#ifdef VERTEX
void main()
{
    vec3 ray = -vec3(view[0].z, view[1].z, view[2].z);
    gl_Position = viewProjection * vec4(ToWorld(position) + ray * uv1.x / max(-ray.y, 0.1), 1.0);
}
#else
out vec4 pixel;

void main()
{
    float depth = gl_FragCoord.z * 255.0;
    pixel = vec4(floor(depth) / 255.0, fract(depth), 0.0, 1.0);
}
#endif
