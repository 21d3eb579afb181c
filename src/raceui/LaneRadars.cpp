/*
 * Shows the way to a target as metres ahead and an arrow for the lanes to cross. The panel
 * switches on the radar that suits the kind of race; the base class then asks its subclass for an
 * offset every tenth of a second, sets text and arrows from it, and fades in each frame by whether
 * there was a target.
 */
#include "raceui/LaneRadars.h"
#include "core/DependencyInjector.h"
#include "data/rules/StageKinds.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/layout/Binding.h"
#include "flow/UIUtils.h"
#include "race/Race.h"
#include "race/RacePoints.h"

DESCRIBE(LanePointRadar, STORED_AS("LanePointRadar"));
TEMPLATE_COMPONENT(LanePointRadar);
DESCRIBE(LaneRivalRadar, STORED_AS("LaneRivalRadar"));
TEMPLATE_COMPONENT(LaneRivalRadar);
DESCRIBE(LaneRadarsPanel, STORED_AS("LaneRadarsPanel"));
TEMPLATE_COMPONENT(LaneRadarsPanel);

void LaneRadarsPanel::Link(StageType type)
{
    m_lanePointRadar->SetActive(Info(type).hasRacePoints);
    m_laneRivalRadar->SetActive(Info(type).isPursuit);
}

// What both have in common

LaneRadarBase::RadarArrow LaneRadarBase::ChooseArrow(float offsetX, int laneCount)
{
    // With 4 lanes, an offset of 0.5 is one lane and gets the single arrow; 1 is two lanes and
    // gets the double one. Less than one lane shows none.
    const float lanes = std::abs(offsetX) * float(laneCount) / 2;      // of half the road
    if (lanes < 1 || laneCount < 2)
        return RadarArrow::None;
    if (offsetX > 0)
        return lanes < 2 ? RadarArrow::Right : RadarArrow::Right2x;
    return lanes < 2 ? RadarArrow::Left : RadarArrow::Left2x;
}

Vector2 LaneRadarBase::GetDistanceFrom(const PositionOnTrack& car, float targetLanePosition, float targetDistanceFromStart)
{
    // The target comes in half road widths already, the car in metres from the middle. On a road
    // 10 wide, a car at 2.5 is at 0.5, so a target at -0.5 lies at -1, to the left.
    return {targetLanePosition - 2 * car.acrossTrackSpline / car.trackItem->GetRoadWidth(),
            targetDistanceFromStart - car.distanceFromStart};
}

void LaneRadarBase::SetActive(bool active)
{
    object().SetActive(active);
    // Fills in text and arrows now, so that nothing old is seen until the next regular update.
    if (active)
        UpdateState();
}

void LaneRadarBase::Update()
{
    constexpr float fadeTime = 0.4f;                   // seconds
    if (m_rareUpdate.IsReady(Time::Delta()))
        UpdateState();
    float& alpha = Get<CanvasGroup>()->alpha;
    alpha = MoveTowards(alpha, m_hasTarget ? 1 : 0, Time::Delta() / fadeTime);
}

void LaneRadarBase::UpdateState()
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    const PositionOnTrack* place = player ? player->baseCar->positionOnTrack.get() : nullptr;
    // Without a player or a piece of track under him, the last reading stays as it was.
    if (!place || !place->trackItem)
        return;
    const std::optional<Vector2> found = CalcDistance(*place);
    // With no target the offset is zero: the text reads 0 and no arrow is lit while the radar
    // fades out.
    const Vector2 offset = found.value_or(Vector2());
    m_hasTarget = found.has_value();
    m_distanceText->SetText(UIUtils::IntToStringAvoidAlloc(int(std::ceil(offset.y))));
    const RadarArrow arrow = ChooseArrow(offset.x, int(place->trackItem->lanes.size()));
    m_left->SetActive(arrow == RadarArrow::Left);
    m_left2x->SetActive(arrow == RadarArrow::Left2x);
    m_right->SetActive(arrow == RadarArrow::Right);
    m_right2x->SetActive(arrow == RadarArrow::Right2x);
}

// Their targets

std::optional<Vector2> LanePointRadar::CalcDistance(const PositionOnTrack& player) const
{
    const RacePointsManager* points = DependencyInjector::Resolve<RacePointsManager>();
    if (!points || !points->FindNearestRacePoint(player.distanceFromStart))
        return {};
    return points->GetDistanceToNearestRacePoint(player);
}

std::optional<Vector2> LaneRivalRadar::CalcDistance(const PositionOnTrack& player) const
{
    std::optional<Vector2> nearest;
    for (const RacerCarRaceInfo& racer : RaceGameCtx::instance->racers)
    {
        if (racer.failed || RaceGameCtx::IsPlayerCar(*racer.racerCar))
            continue;
        const PositionOnTrack& rival = *racer.baseCar().positionOnTrack;
        // Both cars are measured by the width of the road where the player is, so that their
        // difference has one scale.
        const Vector2 offset = GetDistanceFrom(player, 2 * rival.pos2dX / player.trackItem->GetRoadWidth(), rival.distanceFromStart);
        // Nearest either way along the track: a rival 20 metres behind wins over one 50 ahead.
        if (!nearest || std::abs(offset.y) < std::abs(nearest->y))
            nearest = offset;
    }
    return nearest;
}
