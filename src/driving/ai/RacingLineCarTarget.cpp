/*
 * Gives the driving AI a place across the road that leads a car towards the racing line, one
 * second of travel ahead. GetTargetInput uses the track and the line unchecked, so HasTargetInput
 * has to be true first. The segment, track item and sample cache carry over from call to call as
 * the starting point of the next search.
 */
#include "driving/ai/RacingLineCarTarget.h"
#include "driving/BaseCar.h"
#include "race/Race.h"
#include "track/Track.h"

bool RacingLineCarTarget::HasTargetInput()
{
    return CurrentTrack() && RaceGameCtx::instance && RaceGameCtx::instance->racingLine;
}

RezoAIApi::CarTargetInput RacingLineCarTarget::GetTargetInput()
{
    constexpr float anySpeed = 1000, anyTime = 1000;   // m/s, seconds
    constexpr float lookAhead = 1;                     // seconds
    const RezoAICarAgent& agent = *m_car.aiAgent;
    const float x = m_car.positionOnTrack->pos2dX;
    RezoAIApi::CarTargetInput target{.uid = agent.uid, .targetX = x, .targetT = anyTime, .targetV = anySpeed};

    const TrackSpline& line = *RaceGameCtx::instance->racingLine;
    const TrackSpline::ProjectedPoint place = line.ProjectPointContinuously(m_car.state.position, m_segment);
    if (place.projection != TrackSpline::Projection::Inside)
        return target;
    const Vector3 ahead = line.SamplePoint(place.along + m_car.state.speedMPS * lookAhead, m_sampleCache);
    // A local copy, so a failed search leaves the remembered item as it was.
    TrackItem* item = m_trackItem.get();
    float along;
    if (!BaseTrackExtensions::FindTrackItem(*CurrentTrack(), item, ahead, along, target.targetX))
        return target;
    m_trackItem = item;
    // A weak driver cuts no bend: he stays in the middle of his side.
    const float middle = (item->fwdLeftBorder->GetLocalPoint(0).x + item->fwdRightBorder->GetLocalPoint(0).x) / 2;
    target.targetX = Lerp(middle, target.targetX, agent.skill());
    // Skill is held within 0 to 1, so maxSideVel is at least 2.9 m/s and the divisor stays
    // positive.
    target.targetT = std::abs(target.targetX - x) / (agent.maxSideVel() - 0.5f) + 10;
    return target;
}
