#pragma cull off
#pragma depth off
// One pixel: how much of the sun's disc is seen. Nothing else in the picture is as bright in red and green at once.

#ifdef VERTEX
void main()
{
    gl_Position = vec4(position.xy, 0.0, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform vec4 _MainTex_ST;   // the disc's radius, and its middle
out vec4 pixel;

void main()
{
    const int taps = 24;
    float seen = 0.0;
    for (int i = 0; i < taps; ++i)
    {
        float turn = float(i) * 2.4;
        vec2 within = vec2(cos(turn), sin(turn)) * sqrt(float(i) / float(taps));
        vec2 light = textureLod(_MainTex, _MainTex_ST.zw + within * _MainTex_ST.xy, 0.0).rg;
        seen += smoothstep(0.94, 0.995, min(light.r, light.g));
    }
    vec2 inside = 0.5 - abs(_MainTex_ST.zw - 0.5);     // it leaves the picture softly
    pixel = vec4(seen / float(taps) * smoothstep(0.0, 0.07, min(inside.x, inside.y)));
}
#endif
