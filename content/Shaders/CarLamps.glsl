#pragma blend add
#pragma depth read
#pragma offset -2
// The light of a car's lamps, laid over the faces that they are painted on. _MainTex says where each kind is: r driving lights,
// g stop lamps, b reversing lamps, a indicators. _Intensity is how brightly the stop lamps burn, _Lights.xzw the others.

flat VARYING vec4 burning;
flat VARYING vec3 drivingColor;
VARYING vec2 texturePoint;

#ifdef VERTEX
uniform vec4 _Lights;
uniform float _Intensity;

void main()
{
    vec3 world = ToWorld(position);
    burning = vec4(_Lights.x, _Intensity, _Lights.zw) * (1.0 - FogAt(world));
    drivingColor = position.z > 0.0 ? vec3(1.0, 0.95, 0.8) : vec3(0.3, 0.02, 0.01);
    texturePoint = uv;
    bool isDark = _Intensity + _Lights.x + _Lights.z + _Lights.w == 0.0;
    gl_Position = isDark ? vec4(2.0, 2.0, 2.0, 1.0) : viewProjection * vec4(world, 1.0);       // off the screen it costs nothing
}
#else
uniform sampler2D _MainTex;
out vec4 pixel;

void main()
{
    vec4 lamps = texture(_MainTex, texturePoint, -0.6);
    vec4 lit = lamps * burning;
    pixel = vec4(lit.r * drivingColor + lit.g * vec3(1.0, 0.3 * lamps.g * lamps.g, 0.2 * lamps.g * lamps.g) + lit.b +
                 lit.a * vec3(1.0, 0.55, 0.06), 1.0);
}
#endif
