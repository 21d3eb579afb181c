#include "raceui/CarMarkers.h"
#include "data/StageRecords.h"
#include "driving/CarHealth.h"
#include "driving/PlayerCar.h"
#include "engine/Time.h"
#include "engine/render/Camera.h"
#include "engine/ui/Binding.h"
#include "flow/UIUtils.h"
#include "race/CarsManager.h"
#include "race/Race.h"

void AddCarMarkers()
{
    const StageType type = RaceContextData::lastStageType();
    const bool showsHealth = type == StageType::Police || type == StageType::Elimination;
    for (const Ref<RivalCar>& rival : RaceGameCtx::instance->carsManager->rivals)
    {
        BaseCar& car = *rival->baseCar;
        CarMarkerBase& marker = showsHealth ? static_cast<CarMarkerBase&>(NewScreen<CarHealthBar>(car.object()))
                                            : NewScreen<CarPositionMarker>(car.object());
        marker.Attach(car);
    }
}

void CarMarkerBase::Attach(BaseCar& car)
{
    constexpr float gap = 0.35f;                       // metres over the roof
    m_car = car;
    m_body->alpha = 0;
    transform().SetLocalPosition({0, car.bounds.Max().y + gap, 0});
}

void CarMarkerBase::LateUpdate()
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    if (!player || !m_car)
        return;
    const float ahead = m_car->positionOnTrack->distanceFromStart - player->baseCar->positionOnTrack->distanceFromStart;
    UpdateVisibility(ahead);
    if (m_body->alpha == 0)
        return;
    FaceCamera(ahead);
    UpdateState();
}

void CarMarkerBase::UpdateVisibility(float ahead)
{
    constexpr float antiStrobeCooldown = 0.5f, comes = 0.5f, goes = 0.25f;     // seconds
    m_cooldown -= Time::UnscaledDelta();
    const bool wanted = RaceGameCtx::instance->isPlaying && ahead > maxHideMarkerDistance;
    if (wanted != m_isVisible && m_cooldown <= 0)
    {
        m_isVisible = wanted;
        m_cooldown = antiStrobeCooldown;
    }
    m_body->alpha = MoveTowards(m_body->alpha, m_isVisible ? 1 : 0, Time::Delta() / (m_isVisible ? comes : goes));
}

void CarMarkerBase::FaceCamera(float ahead)
{
    if (!m_camera)
        m_camera = Camera::Main();
    if (m_camera)
        transform().SetRotation(m_camera->transform().rotation());
    const float share = Clamp01((ahead - nearDistance) / (farDistance - nearDistance));
    const float scale = Lerp(nearScale, farScale, share);
    m_body->transform().SetLocalScale({scale, scale, scale});
}

void CarPositionMarker::UpdateState()
{
    constexpr int maxPositions = 6;
    constexpr float restTime = 0.2f;                   // seconds; cars side by side change places all the time
    m_positionTimer -= Time::Delta();
    const RacerCarRaceInfo* info = RaceGameCtx::GetRaceInfo(*m_car->cachedRacerCar);
    if (!info || info->position == m_lastPosition || m_positionTimer > 0)
        return;
    static const std::string unknown = "?";
    m_lastPosition = info->position;
    m_positionTimer = restTime;
    m_positionText->SetText(m_lastPosition >= 1 && m_lastPosition <= maxPositions ? UIUtils::IntToStringNonAlloc(m_lastPosition) : unknown);
}

void CarHealthBar::UpdateState()
{
    if (!m_health)
        m_health = m_car->Get<CarHealth>();
    if (!m_health || m_health->maxHealth() <= 0)
        return;
    const float share = Clamp01(float(m_health->health()) / float(m_health->maxHealth()));
    m_fill->SetFillAmount(MoveTowards(m_fill->fillAmount(), share, Time::Delta() * 2));
    m_fill->SetColor({1 - share, share, 0, 1});
}
