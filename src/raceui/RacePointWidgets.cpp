/*
 * Marks the next point on the road and counts those that are left. The marker looks for the
 * nearest point itself each frame and fades in anew when the answer changes, while the counter
 * follows the manager's event for as long as it is enabled.
 */
#include "raceui/RacePointWidgets.h"
#include "core/DependencyInjector.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/render/Camera.h"
#include "engine/ui/layout/Binding.h"
#include "flow/UIUtils.h"
#include "race/Race.h"
#include "race/RacePoints.h"

DESCRIBE(RacePointsCounter, STORED_AS("RacePointsCounter"));
TEMPLATE_COMPONENT(RacePointsCounter);

const RacePoint* RacePointMarker::FindNext()
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    const RacePointsManager* points = DependencyInjector::Resolve<RacePointsManager>();
    if (!player || !points || !RaceGameCtx::instance->isPlaying)
        return nullptr;
    return points->FindNearestRacePoint(player->baseCar->positionOnTrack->distanceFromStart);
}

void RacePointMarker::Attach(const RacePoint* point)
{
    m_racePoint = point;
    // An earlier fade must end first, or it would go on changing the alpha that is set to 0 here.
    KillTweens(*m_body);
    m_body->alpha = 0;
    if (point)
        TweenAlpha(*m_body, 1, fadeoutDuration);
}

void RacePointMarker::LateUpdate()
{
    constexpr float sizeAtOneMetre = 0.04f;
    const RacePoint* next = FindNext();
    if (next != m_racePoint)
        Attach(next);
    const Camera* camera = Camera::Main();
    // Without a next point Attach has already made the body invisible, so its place no longer
    // matters.
    if (!next || !camera)
        return;
    const Vector3 place = next->transform().position() + Up * height;
    // Growing with distance keeps its size on screen: 50 metres give a scale of 2, and anything
    // under one metre stays at 0.04.
    const float scale = std::max(Distance(place, camera->transform().position()), 1.0f) * sizeAtOneMetre;
    transform().SetPosition(place);
    transform().SetRotation(camera->transform().rotation());
    m_body->transform().SetLocalScale({scale, scale, scale});
}

void RacePointsCounter::OnEnable()
{
    RacePointsManager* points = DependencyInjector::Resolve<RacePointsManager>();
    if (!points)
        return;
    m_countChanged = points->RacePointsCountChangeEvent.Subscribe([this](int current, int total)
    {
        OnRacePointsCountChange(current, total);
    });
    // Asked after subscribing, so that a count sent in answer finds this counter listening.
    points->QueryRacePointsCount();
}

void RacePointsCounter::OnRacePointsCountChange(int current, int total)
{
    m_counter->SetText(UIUtils::TimesString(current));
    if (current < 1)
        TweenAlpha(*Get<CanvasGroup>(), 0, 0.5f);
}
