/*
 * Passes one scene's light and haze on to the renderer, partly through the shared SceneLight and
 * partly through global shader values. Apply writes them all when the component is enabled, and
 * has to be called again after a field changes. Haze distances come from ImposterFog, which can
 * also push them out of the way for a while; haze colours come from the material of the Sky.
 */
#include "track/scenery/Environment.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "engine/render/Graphics.h"
#include "track/scenery/Sky.h"

DESCRIBE(Environment, FIELD(sun), FIELD(sunColor), FIELD(ambientSkyColor), FIELD(ambientGroundColor), FIELD(skyAmbientExposure),
         FIELD(skyGlow), FIELD(fogStart), FIELD(fogEnd), FIELD(fogHeight), FIELD(shadowStrength), FIELD(additionalShadowBias),
         FIELD(flareBrightness), FIELD(treeLightingColor), FIELD(roadLightColor), FIELD(roadLightQuadColor),
         FIELD(roadMarkingIllum), FIELD(roadPuddlesIntensity), FIELD(roadReflectionsIntensity),
         FIELD(nightMode), FIELD(nightCarLightsMode), FIELD(disableProjectedCarLights));
TEMPLATE_COMPONENT(Environment);

Environment* Environment::instance()
{
    // Searches only while the reference is empty. It is never destroyed, so it can still be asked
    // while the program shuts down.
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
    // A sun at 20 degrees counts as one at 33; its compass direction stays.
    return Euler(std::max(sun.x, sunMinElevationAngle), sun.y, sun.z) * Forward;
}

void Environment::Apply()
{
    // Each stop doubles the light: -1 gives 0.5, 0 gives 1, 2 gives 4.
    const float exposure = std::exp2(skyAmbientExposure);
    SceneLight& light = Light();
    light.sunDirection = SunDirection();
    light.sun = sunColor;
    // Starting from zero, this multiplies the colour by the exposure; unclamped, since that may be
    // above 1.
    light.sky = LerpUnclamped({0, 0, 0, 0}, ambientSkyColor, exposure);
    light.ground = LerpUnclamped({0, 0, 0, 0}, ambientGroundColor, exposure);
    light.shadowStrength = Clamp01(shadowStrength);
    light.lowestShadowSun = sunMinElevationAngle;

    ShaderValues& globals = ShaderGlobals();
    globals.SetColor("_SkyGlow", skyGlow);
    globals.SetColor("_Global_AmbientSkyColor", ambientSkyColor);      // spare, for shaders without Common.glsl, as the next two
    globals.SetColor("_Global_AmbientGroundColor", ambientGroundColor);
    globals.SetFloat("_Global_SkyAmbientExposure", exposure);
    // The other way round from SceneLight: a strength of 0.8 arrives here as 0.2.
    globals.SetFloat("_Global_ShadowStrength", Clamp01(1 - shadowStrength));
    globals.SetFloat("_Global_FlareBrightness", flareBrightness);
    globals.SetColor("_Global_TreeLightingColor", treeLightingColor);
    globals.SetColor("_Global_RoadLightColor", roadLightColor);
    globals.SetColor("_Global_RoadLightQuadColor", roadLightQuadColor);
    globals.SetColor("_Global_RoadMarkingIllum", roadMarkingIllum);
    globals.SetFloat("_Global_RoadPuddlesIntensity", roadPuddlesIntensity);
    globals.SetFloat("_Global_RoadReflectionsIntensity", roadReflectionsIntensity);
    ImposterFog(false);
    if (const Sky* sky = Get<Sky>())
        ApplySky(sky->SkyMaterial().get());
    SetGlobalKeyword("NIGHT_MODE_ON", nightMode);
}

void Environment::ApplySky(const Material* sky) const
{
    SceneLight& light = Light();
    // Without a material the haze is turned off, and the colours stay as they were.
    light.fogMode = sky ? FogMode::Linear : FogMode::None;
    SetGlobalKeyword("FOG_ON", sky != nullptr);
    if (!sky)
        return;
    light.skyTop = sky->GetColor("_SkyTopColor");
    // Haze and horizon share one colour, so that far things fade into the sky behind them.
    light.skyHorizon = light.fog = sky->GetColor("_SkyBotColor");
    ShaderGlobals().SetColor("_Global_FogSkyMidColor", sky->GetColor("_SkyMidColor"));
    ShaderGlobals().SetFloat("_Global_FogSkyMidColorPos", sky->GetFloat("_SkyMidColorPos"));
    ShaderGlobals().SetFloat("_Global_FogSkyScale", sky->GetFloat("_SkyScale"));
}

void Environment::OnDisable()
{
    // Takes back the limit that Apply set.
    Light().lowestShadowSun = 0;
}

void Environment::ImposterFog(bool active) const
{
    constexpr float outOfReach = 10000;        // metres
    Light().fogStart = active ? outOfReach : fogStart;
    Light().fogEnd = active ? outOfReach + 1 : fogEnd;
    // Keeps the divisions below finite if start and end are equal or swapped.
    const float depth = std::max(Light().fogEnd - Light().fogStart, 0.01f);
    // Distance times x plus y is the share left unhazed: from 100 to 1000 m, a place at 550 m gets
    // -550 / 900 + 1000 / 900 = 0.5.
    ShaderGlobals().SetVector("_Global_FogParams", {-1 / depth, Light().fogEnd / depth, fogHeight, 0});
}
