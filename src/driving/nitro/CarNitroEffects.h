#pragma once
// What burning nitro looks like: flames from the exhausts, streaks of light behind the rear lamps.
#include "driving/nitro/CarNitro.h"

class LineRenderer;
class ParticleSystem;

// On the car or below it.
class CarNitroEffects : public Component
{
public:
    std::vector<Ref<SceneObject>> exhaustPoints;       // flames fly backwards from there
    std::vector<Ref<SceneObject>> tailLights;

    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;                        // after the car has moved

private:
    struct Trail
    {
        Ref<SceneObject> tailLight;
        Ref<LineRenderer> line;
        std::vector<Vector3> points;                   // the newest first
    };
    void Show(bool isBurning);

    Fresh<std::vector<Ref<ParticleSystem>>> m_flames;
    Fresh<std::vector<Trail>> m_trails;
    Fresh<bool> m_isBurning;
    Subscription m_toggled;
};
