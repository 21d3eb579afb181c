#pragma blend add
#pragma cull off
#pragma depth off
#pragma default _Global_FlareBrightness 1
// What the sun's light makes inside a lens. uv: size; uv1: where on the line through the middle, and which shape.

VARYING vec4 tint;
VARYING vec2 corner;
flat VARYING int shape;     // glow, ghost, ring, rays

#ifdef VERTEX
uniform sampler2D _BrightnessTex;
uniform vec4 _Sun;          // where it is, and the picture's aspect
uniform float _Global_FlareBrightness;

void main()
{
    float seen = textureLod(_BrightnessTex, vec2(0.5), 0.0).r;
    tint = vec4(color.rgb * mix(vec3(1.0), sun.rgb / max(sun.r, 0.01), 0.5), color.a * seen * _Global_FlareBrightness);
    corner = position.xy;
    shape = int(uv1.y + 0.5);
    gl_Position = vec4(_Sun.xy * (1.0 - uv1.x) + position.xy * uv * vec2(1.0 / _Sun.z, 1.0) * sign(seen), 0.0, 1.0);
}
#else
out vec4 pixel;

void main()
{
    float radius = length(corner), fade = max(1.0 - radius, 0.0), cover = fade * fade;
    if (shape == 1)
    {
        float sixSides = max(abs(corner.y), abs(corner.x) * 0.866 + abs(corner.y) * 0.5) / 0.866;
        cover = (1.0 - smoothstep(0.85, 1.0, sixSides)) * (0.65 + 0.35 * sixSides);
    }
    else if (shape == 2)
        cover = smoothstep(0.6, 0.9, radius) * (1.0 - smoothstep(0.9, 1.0, radius));
    else if (shape == 3)
    {
        float turn = atan(corner.y, corner.x + 0.00001);
        cover *= fade * (pow(abs(cos(turn * 3.0 + 0.5)), 30.0) + 0.5 * pow(abs(cos(turn * 7.0)), 12.0) + fade * fade);
    }
    pixel = vec4(tint.rgb, tint.a * cover);
}
#endif
