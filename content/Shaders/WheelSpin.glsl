#pragma blend alpha
#pragma depth read
// The blurred disc before a rim that is only painted on. _WheelST1 and _WheelST2 are two quarters of _MainTex, as scale and offset;
// _WheelFactor leads from the one to the other.

flat VARYING vec4 tint;
VARYING vec4 texturePoints;

#ifdef VERTEX
uniform vec4 _WheelST1;
uniform vec4 _WheelST2;
uniform float _CapAlpha;

void main()
{
    vec3 world = ToWorld(position), up = DirectionToWorld(normal);
    vec3 lit = _Color.rgb * (SkyLight(up) * 0.8 + 0.34 + SunLight(up) * 0.3);
    tint = vec4(mix(lit, fog.rgb, FogAt(world)), _CapAlpha);
    vec2 onDisc = position.xz * 0.5 + 0.5;
    texturePoints = vec4(onDisc * _WheelST1.xy + _WheelST1.zw, onDisc * _WheelST2.xy + _WheelST2.zw);
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
uniform sampler2D _MainTex;
uniform float _WheelFactor;
out vec4 pixel;

void main()
{
    pixel = tint * mix(texture(_MainTex, texturePoints.xy), texture(_MainTex, texturePoints.zw), _WheelFactor);
}
#endif
