#include "race/StandInDriver.h"
#include "driving/RacerCar.h"
#include "race/RaceManager.h"
#include "race/RacePoints.h"

void StandInDriver::Awake()
{
    m_car = Get<BaseCar>();
    m_points = RaceGameCtx::instance->raceManager->Get<RacePointsManager>();
    m_racingLine = std::make_unique<RacingLineCarTarget>(*m_car);
    m_car->aiAgent->SetTargetInputProvider(this);
}

void StandInDriver::OnDestroy()
{
    if (m_car)
        m_car->aiAgent->SetTargetInputProvider(nullptr);
}

void StandInDriver::FixedUpdate()
{
    CarNitro& nitro = *m_car->cachedRacerCar->nitro;
    if (m_car->car->brake() > 0)
        nitro.SetActivated(false);
    else if (usesNitro && m_car->car->accelerate() > 0.9f)
        nitro.SetActivated(true);
}

RezoAIApi::CarTargetInput StandInDriver::GetTargetInput()
{
    RezoAIApi::CarTargetInput target = m_racingLine->GetTargetInput();
    if (const RacePoint* point = m_points ? m_points->FindNearestRacePoint(m_car->positionOnTrack->distanceFromStart) : nullptr)
    {
        target.targetX = point->across;
        target.targetT = 0;
    }
    return target;
}
