#pragma once
#include "race/RubberBanding.h"

// The simpler kind before CurveBasedRubberBandingNeo: it never brakes or gains power, eases off even with nitro, and refills it
// no faster.
class CurveBasedRubberBanding : public IRubberBanding
{
public:
    CurveBasedRubberBanding(RacerCar& car, AnimationCurve targetCurve);

    void OnSpawn() override;
    void Update() override;

private:
    void DrawNitroThresholds();

    RacerCar& m_car;
    AnimationCurve m_targetCurve;                      // metres ahead of the player over the progress
    float m_distanceThreshold = 0, m_ratioThreshold = 0;       // metres behind the plan and store of nitro from which it burns
};
