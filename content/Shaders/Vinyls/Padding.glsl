#pragma cull off
#pragma depth off
// Copies a sheet of vinyls into a livery: where _Covered says that panels lie, and two texels beyond. All else stays as it is.

#ifdef VERTEX
void main()
{
    gl_Position = vec4(position.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform sampler2D _Covered;
out vec4 pixel;

void main()
{
    const ivec2 nearestFirst[13] = ivec2[](ivec2(0, 0), ivec2(1, 0), ivec2(-1, 0), ivec2(0, 1), ivec2(0, -1), ivec2(1, 1), ivec2(-1, 1),
                                           ivec2(1, -1), ivec2(-1, -1), ivec2(2, 0), ivec2(-2, 0), ivec2(0, 2), ivec2(0, -2));
    ivec2 last = textureSize(_Covered, 0) - 1;
    for (int i = 0; i < 13; ++i)
    {
        ivec2 texel = clamp(ivec2(gl_FragCoord.xy) + nearestFirst[i], ivec2(0), last);
        if (texelFetch(_Covered, texel, 0).r > 0.5)
        {
            pixel = texelFetch(_MainTex, texel, 0);
            return;
        }
    }
    discard;
}
#endif
