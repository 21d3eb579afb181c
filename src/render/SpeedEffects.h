#pragma once
// How speed feels: the view trembles, more so off the road, and streaks of wind fly by; nitro deepens the picture's tone and
// smears its edges.
// On the rig, behind the cameras.
#include "render/CameraEffects.h"

class Material;

class SpeedEffects : public Component
{
public:
    float shakeFrom = 180, shakeFull = 280;            // km/h
    float shakeStrength = 0.05f;                       // metres
    float bumpsFrom = 15, bumpsFull = 90;              // km/h
    float bumpsStrength = 1.4f;                        // times the bumps under the wheels
    float windFrom = 145, windFull = 260;              // km/h

    void Awake() override;
    void LateUpdate() override;

private:
    void Draw();

    float m_wind = 0, m_rush = 0;                      // 0 to 1; the rush is that of nitro
    float m_travel = 0;                                // of the streaks
    bool m_blurs = false, m_isWarm = false;
    float m_bumps = 0;                                 // metres
    Shake m_shake, m_groundShake;
    Fresh<std::shared_ptr<Material>> m_streaks, m_edges;
    Subscription m_quality, m_shown;
};
