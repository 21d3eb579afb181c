#pragma once
// The light and the air of a scene.
#include "engine/Object.h"

class Environment : public Component
{
public:
    Vector3 sun{30, -50, 0};                   // degrees: how high it stands, and where it shines to
    Color sunColor{1.2f, 1.04f, 0.8f};
    Color ambientSkyColor{0.42f, 0.49f, 0.6f}, ambientGroundColor{0.34f, 0.29f, 0.24f};
    float skyAmbientExposure = 0;              // in stops
    Color skyTop{0.25f, 0.46f, 0.76f}, skyHorizon{0.86f, 0.85f, 0.83f};        // the haze has the colour of the horizon
    Color skyMid{0, 0, 0, 0};                  // a band between the two, where its alpha is 1
    Color skyGlow{0, 0, 0};                    // what the horizon gains on the side of the sun
    float fogStart = 100, fogEnd = 1000;       // metres
    float shadowStrength = 0.65f;
    bool nightMode = false;
    bool nightCarLightsMode = false;           // cars drive with their lights on
    bool disableProjectedCarLights = false;

    static Environment* instance();            // of the scene; null without one

    Vector3 SunDirection() const;              // from the sun
    Vector3 LimitedSunDirection() const;       // for shadows: never lower than 33 degrees

    void Apply();
    void ImposterFog(bool active) const;       // true: no haze, while a picture of a far piece is taken
    void OnEnable() override { Apply(); }
};
