/*
 * Narrows and shortens a car's collision box according to its distance along the track from the
 * player. The size is set after the car's own physics step while the component is enabled, and
 * disabling restores the full box. A hit with another car keeps the box full behind the player
 * until the next enabling.
 */
#include "driving/BoxColliderScaler.h"
#include "core/Layers.h"
#include "data/tuning/GlobalParams.h"
#include "driving/Driving.h"
#include "engine/physics/Physics.h"
#include "persistence/UserSettings.h"
#include "race/Race.h"

void BoxColliderScaler::Awake()
{
    m_baseCar = Get<BaseCar>();
    m_targetBoxCollider = object().GetInChildren<BoxCollider>();
    // Every scale starts from this size, so repeated scaling does not add up.
    m_initialBoxSize = m_targetBoxCollider->size;
}

void BoxColliderScaler::OnEnable()
{
    m_disableScaleBehind = false;
    m_carStepped = m_baseCar->PostFixedUpdateEvent.Subscribe([this] { UpdateSize(); });    // not by frames: races must repeat
}

void BoxColliderScaler::OnDisable()
{
    m_carStepped = {};
    // The collider may be gone already when the car is taken down.
    if (m_targetBoxCollider)
        SetScale(1);
}

void BoxColliderScaler::OnCollisionEnter(const Collision& collision)
{
    if ((collision.layer == LayerTraffic || collision.layer == LayerCars) && collision.object->Get<BaseCar>())
        m_disableScaleBehind = true;
}

float BoxColliderScaler::ScaleAt(float aheadOfPlayer) const
{
    constexpr float smallest = 0.1f;
    const auto& params = GlobalParams::instance().boxScalingParams;
    if (aheadOfPlayer <= 0 && m_disableScaleBehind)
        return 1;
    // The distance behind is negated, so both pairs of thresholds are positive distances.
    const float scale = aheadOfPlayer > 0
        ? InverseLerp(params.minSizeThresholdDistanceAhead, params.maxSizeThresholdDistanceAhead, aheadOfPlayer)
        : InverseLerp(params.minSizeThresholdDistanceBehind, params.maxSizeThresholdDistanceBehind, -aheadOfPlayer);
    return std::max(scale, smallest);
}

void BoxColliderScaler::UpdateSize()
{
    // The chosen value applies as it is, without the minimum or the rounding.
    if (UserSettings::userCustomBoxScaling)
        return SetScale(UserSettings::customBoxScalingValue);
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    const PositionOnTrack& position = *m_baseCar->positionOnTrack;
    if (!player || !position.valid)
        return;
    constexpr float steps = 10;                // each new size builds the body anew
    const float scale = ScaleAt(position.distanceFromStart - player->baseCar->positionOnTrack->distanceFromStart);
    // To tenths: 0.47 becomes 0.5.
    SetScale(std::round(scale * steps) / steps);
}

void BoxColliderScaler::SetScale(float scale)
{
    // The height stays, only width and length change.
    const Vector3 size = m_initialBoxSize * Vector3(scale, 1, scale);
    // Reports a change only when the size really differs from the last one.
    if (std::exchange(m_targetBoxCollider->size, size) != size)
        m_targetBoxCollider->Changed();
}
