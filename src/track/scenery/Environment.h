#pragma once
// The light and the air of a scene. The colours of its haze are those of the Sky beside it.
#include "engine/Object.h"

class Material;

class Environment : public Component
{
public:
    Vector3 sun{30, -50, 0};                   // degrees: how high it stands, and where it shines to
    Color sunColor{1.2f, 1.04f, 0.8f};
    Color ambientSkyColor{0.42f, 0.49f, 0.6f}, ambientGroundColor{0.34f, 0.29f, 0.24f};
    float skyAmbientExposure = 0;              // in stops
    Color skyGlow{0, 0, 0};                    // what the horizon gains on the side of the sun
    float fogStart = 100, fogEnd = 1000;       // metres
    float fogHeight = 0.4f;                    // 0: haze has the horizon's colour; 1: higher up, that of the sky behind it
    float shadowStrength = 1;
    float additionalShadowBias = 0;            // on top of the quality level's, where ground darkens itself
    float flareBrightness = 1;
    Color treeLightingColor{0, 0, 0, 0};       // what shines through leaves against the sun
    Color roadLightColor{0, 0, 0, 0};          // of lamps on the asphalt at night; alpha: their share of all light
    Color roadLightQuadColor{0, 0, 0, 0};      // of the spot below a street lamp
    Color roadMarkingIllum{0, 0, 0, 0};        // what markings throw back at night
    float roadPuddlesIntensity = 1, roadReflectionsIntensity = 1;
    bool nightMode = false;
    bool nightCarLightsMode = false;           // cars drive with their lights on
    bool disableProjectedCarLights = false;

    static constexpr float sunMinElevationAngle = 33;          // degrees; below it shadows grow too long to be drawn

    static Environment* instance();            // of the scene; null without one

    Vector3 SunDirection() const;              // from the sun
    Vector3 LimitedSunDirection() const;       // for shadows

    void Apply();
    void ImposterFog(bool active) const;       // true: no haze, while a picture of a far piece is taken
    void OnEnable() override { Apply(); }
    void OnDisable() override;

private:
    void ApplySky(const Material* sky) const;
};
