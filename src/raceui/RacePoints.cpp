/*
 * Marks a point that is handed over through Attach, and shows how many are left. LateUpdate
 * decides each frame whether the marker is seen, and keeps it over the point and turned to the
 * camera.
 */
#include "raceui/RacePoints.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/render/Camera.h"
#include "engine/ui/Binding.h"
#include "flow/UIUtils.h"
#include "race/Race.h"

DESCRIBE(RacePointsCounter, STORED_AS("RacePointsCounter"));
TEMPLATE_COMPONENT(RacePointsCounter);

void RacePointMarker::Attach(SceneObject* racePoint)
{
    m_racePoint = racePoint;
    KillTweens(*m_image);
    m_image->SetAlpha(0);
    // Switched off so that the next LateUpdate takes the marker for hidden and fades it in, also
    // when one point directly follows another.
    m_body->SetActive(false);
}

void RacePointMarker::LateUpdate()
{
    constexpr float sizeAtOneMetre = 0.04f;
    const Camera* camera = Camera::Main();
    const bool isShown = m_racePoint && camera && RaceGameCtx::instance && RaceGameCtx::instance->isPlaying;
    // Asked before SetActive below, so the fade starts only in the frame in which the marker
    // appears.
    if (isShown && !m_body->activeSelf())
        TweenAlpha(*m_image, 1, fadeoutDuration);
    m_body->SetActive(isShown);
    if (!isShown)
        return;
    const Vector3 place = m_racePoint->transform().position() + Up * height;
    const float scale = std::max(Distance(place, camera->transform().position()), 1.0f) * sizeAtOneMetre;
    transform().SetPosition(place);
    transform().SetRotation(camera->transform().rotation());
    m_body->transform().SetLocalScale({scale, scale, scale});
}

void RacePointsCounter::OnRacePointsCountChange(int current, int total)
{
    m_counter->SetText(UIUtils::TimesString(current));
    if (current < 1)
        TweenAlpha(*Get<CanvasGroup>(), 0, 0.5f);
}
