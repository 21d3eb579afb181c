#include "track/scenery/Environment.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/render/Graphics.h"

DESCRIBE(Environment, FIELD(sun), FIELD(sunColor), FIELD(ambientSkyColor), FIELD(ambientGroundColor), FIELD(skyAmbientExposure),
         FIELD(skyTop), FIELD(skyHorizon), FIELD(skyMid), FIELD(skyGlow), FIELD(fogStart), FIELD(fogEnd), FIELD(shadowStrength),
         FIELD(nightMode), FIELD(nightCarLightsMode), FIELD(disableProjectedCarLights));
TEMPLATE_COMPONENT(Environment);

Environment* Environment::instance()
{
    static Ref<Environment>& environment = *new Ref<Environment>;
    if (!environment)
        environment = FindComponent<Environment>();
    return environment.get();
}

Vector3 Environment::SunDirection() const
{
    return Euler(sun) * Forward;
}

Vector3 Environment::LimitedSunDirection() const
{
    constexpr float lowest = 33;               // degrees; below it shadows grow too long to be drawn
    return Euler(std::max(sun.x, lowest), sun.y, sun.z) * Forward;
}

void Environment::Apply()
{
    const float exposure = std::exp2(skyAmbientExposure);
    SceneLight& light = Light();
    light.sunDirection = SunDirection();
    light.sun = sunColor;
    light.sky = LerpUnclamped({0, 0, 0, 0}, ambientSkyColor, exposure);
    light.ground = LerpUnclamped({0, 0, 0, 0}, ambientGroundColor, exposure);
    light.skyTop = skyTop;
    ShaderGlobals().SetColor("_SkyMid", skyMid);
    ShaderGlobals().SetColor("_SkyGlow", skyGlow);
    light.skyHorizon = light.fog = skyHorizon;
    light.shadowStrength = Clamp01(shadowStrength);
    ImposterFog(false);
    SetGlobalKeyword("NIGHT_MODE_ON", nightMode);
}

void Environment::ImposterFog(bool active) const
{
    constexpr float outOfReach = 10000;        // metres
    Light().fogStart = active ? outOfReach : fogStart;
    Light().fogEnd = active ? outOfReach + 1 : fogEnd;
}
