#include "driving/PlayerCarExtras.h"
#include "carmodel/CarModel.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCar.h"
#include "driving/nitro/TrickDetector.h"
#include "engine/Time.h"
#include "engine/render/MeshRenderer.h"
#include "race/Race.h"

// Events

void PlayerCarGlobalEvents::OnSpawn()
{
    m_subscriptions.clear();
    const PlayerCar& car = *Get<PlayerCar>();
    m_subscriptions += car.baseCar->CollisionEnterEvent.Subscribe([](const Collision&)
    {
        GlobalEventSystem<PlayerCarDamagedEvent>::Raise({});
    });
    m_subscriptions += car.racerCar->nitro->NitroBurnedEvent.Subscribe([](float burned)
    {
        GlobalEventSystem<PlayerCarBurnedNitroEvent>::Raise({burned});
    });

    TrickDetector* tricks = object().GetInChildren<TrickDetector>(true);
    if (!tricks)
        return;
    m_subscriptions += tricks->TrickComboEvent.Subscribe([](const TrickInfo& info)
    {
        GlobalEventSystem<PlayerCarTrickComboEvent>::Raise({&info});
    });
    m_subscriptions += tricks->TrickCompletedEvent.Subscribe([](const TrickInfo& info)
    {
        GlobalEventSystem<PlayerCarTrickCompletedEvent>::Raise({&info});
    });
    m_subscriptions += tricks->TrickFailedEvent.Subscribe([] { GlobalEventSystem<PlayerCarTrickFailedEvent>::Raise({}); });
    m_subscriptions += tricks->DriftTrickEvent.Subscribe([](const TrickInfo& info, const DriftData& data)
    {
        GlobalEventSystem<PlayerCarDriftTrickEvent>::Raise({&info, &data});
    });
    m_subscriptions += tricks->SlipStreamTrickEvent.Subscribe([](const TrickInfo& info, float nitro)
    {
        GlobalEventSystem<PlayerCarSlipStreamTrickEvent>::Raise({&info, nitro});
    });
}

// Lanes

void PlayerCarSplineLinker::Awake()
{
    m_baseCar = Get<BaseCar>();
    m_leftEntry = std::make_unique<LaneEntry>(m_baseCar.get(), m_baseCar->positionOnTrack.get());
    m_rightEntry = std::make_unique<LaneEntry>(m_baseCar.get(), m_baseCar->positionOnTrack.get());
}

void PlayerCarSplineLinker::OnEnable()
{
    m_update = m_baseCar->PostUpdateEvent.Subscribe([this] { Link(); });
}

void PlayerCarSplineLinker::OnDisable()
{
    m_update.End();
    m_leftEntry->ResetLane();
    m_rightEntry->ResetLane();
}

void PlayerCarSplineLinker::Link()
{
    const TrackLane* lane = m_baseCar->positionOnTrack->laneEntry.lane;
    const auto link = [this](LaneEntry& entry, TrackLane* neighbour)
    {
        if (neighbour && IsOnLane(*neighbour))
            entry.TryAddToLane(neighbour, m_baseCar->state.position, false);
        else
            entry.ResetLane();
    };
    link(*m_leftEntry, lane ? lane->leftLane.get() : nullptr);
    link(*m_rightEntry, lane ? lane->rightLane.get() : nullptr);
}

// With its front or its rear.
bool PlayerCarSplineLinker::IsOnLane(const TrackLane& lane) const
{
    const BaseCar::State& state = m_baseCar->state;
    const float reach = 0.52f * m_baseCar->width();
    const Vector3 front = state.position + state.front * (m_baseCar->lengthFront() - reach);
    const Vector3 rear = state.position - state.front * (m_baseCar->lengthRear() - reach);
    const auto isOn = [&](Vector3 point)
    {
        const TrackSpline::ProjectedPoint place = lane.spline->ProjectPoint(point);
        return place.projection == TrackSpline::Projection::Inside && Distance(point, place.position) < 0.4f * lane.width + reach;
    };
    return isOn(front) || isOn(rear);
}

// Respawn

void PlayerRespawner::DoRespawn()
{
    if (PlayerCarBlinker* blinker = object().GetInChildren<PlayerCarBlinker>())
        blinker->StartBlinking();
}

void PlayerCarBlinker::StartBlinking()
{
    if (!m_blinking.IsRunning())
        m_blinking = Blink();
}

static bool HasEndedRace(const RacerCar& racer)
{
    const RacerCarRaceInfo* info = RaceGameCtx::GetRaceInfo(racer);
    return info && (info->failed || info->finished());
}

// Not behind the result, where the player looks at his car.
Task PlayerCarBlinker::Blink()
{
    const double start = Time::Now();
    while (Time::Now() - start <= blinkTime && !HasEndedRace(*Get<RacerCar>()))
    {
        Hide();
        co_await Seconds(blinkSpeed);
        Show();
        co_await Seconds(blinkSpeed);
    }
}

void PlayerCarBlinker::Hide()
{
    const auto hide = [this](Component& part)
    {
        if (!part.enabled())
            return;
        part.SetEnabled(false);
        m_hidden.push_back(part);
    };
    for (const SceneObject* part : object().children())
        if (part->name != "interior")          // the driver sits in it
            for (MeshRenderer* renderer : part->GetAllInChildren<MeshRenderer>(true))
                hide(*renderer);
    for (CarPopExhaust* exhaust : object().GetAllInChildren<CarPopExhaust>())
        hide(*exhaust);
}

void PlayerCarBlinker::Show()
{
    for (const Ref<Component>& part : m_hidden)
        if (part)
            part->SetEnabled(true);
    m_hidden.clear();
}
