#pragma blend alpha
#pragma depth read
#pragma offset -2
// Lies on the road: skid marks, stains, and the soft shadow below a car when there is no picture.

VARYING vec4 tint;
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    tint = color * _Color;
    tint.a *= 1.0 - FogAt(world);
    texturePoint = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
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
    vec2 fromMiddle = abs(texturePoint * 2.0 - 1.0);
    vec2 soft = 1.0 - fromMiddle * fromMiddle * fromMiddle;
    float cover = soft.x * soft.y;
    pixel = vec4(tint.rgb, tint.a * cover * cover * (3.0 - 2.0 * cover));
#endif
}
#endif
