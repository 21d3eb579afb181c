/*
 * Keeps a rival near a planned lead over the player by easing its throttle and burning nitro.
 * Update compares the lead, including a short prediction, with a curve over the race progress.
 */
#include "race/spare/CurveBasedRubberBanding.h"
#include "data/tuning/GlobalParams.h"
#include "driving/PlayerCar.h"
#include "race/RaceManager.h"

CurveBasedRubberBanding::CurveBasedRubberBanding(RacerCar& car, AnimationCurve targetCurve)
    : m_car(car), m_targetCurve(std::move(targetCurve))
{
    DrawNitroThresholds();
}

void CurveBasedRubberBanding::DrawNitroThresholds()
{
    const GlobalParams::RubberBandingParams& tuning = GlobalParams::instance().rubberBandingParams;
    m_distanceThreshold = tuning.GetNitroDistanceRange().GetRandom();
    m_ratioThreshold = tuning.GetNitroRatioRange().GetRandom();
}

void CurveBasedRubberBanding::OnSpawn()
{
    m_car.baseCar->aiAgent->maxThrottle = 1;
    m_car.nitro->SetActivated(false);
}

void CurveBasedRubberBanding::Update()
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    if (!player || !RaceGameCtx::instance->raceManager)
        return;
    const BaseCar &own = *m_car.baseCar, &his = *player->baseCar;
    const float progress = RaceGameCtx::instance->raceManager->GetRaceProgress(m_car);
    const float faster = own.positionOnTrack->speed2dZ - his.positionOnTrack->speed2dZ;
    const float lead = own.positionOnTrack->pos2dZ + own.lengthFront() - his.positionOnTrack->pos2dZ - his.lengthFront() +
                       faster * GlobalParams::instance().rubberBandingParams.prediction;
    // Progress is scaled to the length of the curve. A planned lead of 30 metres and an actual one
    // of 10 give 20 behind plan.
    float behindPlan = m_targetCurve.Evaluate(progress * m_targetCurve.LastTime()) - lead;
    // Keeps a rival from easing off while the player is catching up: 5 metres too far ahead but 3
    // m/s slower gives -5 + 18 = 13.
    if (lead > 0 && faster < 0 && behindPlan < 0)
        behindPlan += 2 * faster * faster;             // the player closes in anyway

    m_car.baseCar->aiAgent->maxThrottle = 1 - ThrottleCorrection(behindPlan, progress);
    CarNitro& nitro = *m_car.nitro;
    if (!nitro.IsReadyToActivate() || behindPlan < m_distanceThreshold || nitro.nitroRatio() < m_ratioThreshold)
        return;
    nitro.SetActivated(true);
    // New thresholds after each burn make the next one hard to foresee.
    DrawNitroThresholds();
}
