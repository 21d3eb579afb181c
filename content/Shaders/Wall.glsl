// A wall with its windows painted on. Where the picture's alpha is 0, a lamp burns behind the glass at night.

VARYING vec4 light;         // a: what the haze leaves of it
VARYING vec3 haze;
VARYING vec2 texturePoint;

#ifdef VERTEX
void main()
{
    vec3 world = ToWorld(position);
    vec3 front = DirectionToWorld(normal);
    float toSun = dot(front, sunDirection.xyz);
    vec3 shine = SkyLight(front) * 1.12 + sun.rgb * (max(toSun, 0.0) * 0.55 + (toSun + 1.3) * 0.11);   // as Roadside.glsl has it
    shine /= max(shine.r / 1.25, 1.0);
    float clear = 1.0 - FogAt(world);
    light = vec4(color.rgb * _Color.rgb * shine, clear);
    haze = HazeTowards(world - cameraPosition.xyz) * (1.0 - clear);
    texturePoint = uv;
    gl_Position = viewProjection * vec4(world, 1.0);
}
#else
uniform sampler2D _MainTex;
out vec4 pixel;

void main()
{
    vec4 paint = texture(_MainTex, texturePoint);
    vec3 shade = paint.rgb * light.rgb;
#ifdef NIGHT_MODE_ON
    shade = mix(vec3(1.0, 0.84, 0.48), shade, paint.a);
#endif
    pixel = vec4(shade * light.a + haze, 1.0);
}
#endif
