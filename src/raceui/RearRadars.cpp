/*
 * Keeps one badge for each car that events ask for and moves the badges as the cars behind the
 * player move. RearRadars makes and destroys them from patterns in its own scene object, and its
 * Update hands the list to RadarsArranger at a limited rate. The arranger asks each badge for its
 * position, hides those whose car is not behind, and sorts the rest by distance before it sets
 * their brightness and parts those that overlap. RadarRotator works apart from this, from the
 * badge's place alone.
 */
#include "raceui/RearRadars.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CopCar.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/layout/Binding.h"
#include "flow/UIUtils.h"
#include "race/Race.h"
#include "race/RaceEvents.h"

DESCRIBE(BaseRadar, STORED_AS("BaseRadar"));
TEMPLATE_COMPONENT(BaseRadar);
DESCRIBE(RadarRotator, FIELD(maxAngle));
TEMPLATE_COMPONENT(RadarRotator);
DESCRIBE(RearRadars, STORED_AS("RearRadars"));
TEMPLATE_COMPONENT(RearRadars);

// One badge

void BaseRadar::Link(BaseCar& car)
{
    m_baseCar = car;
    // Invisible until Arrange has found a place for it, or it would flash up where the pattern
    // stands.
    SetAlpha(0);
}

bool BaseRadar::Watches(const BaseCar& car) const
{
    return m_baseCar == &car;
}

RadarStateInfo BaseRadar::UpdatePosition()
{
    const PlayerCar* playerCar = RaceGameCtx::SafeGetPlayerCar();
    // The default state says that the car is not behind, so Arrange hides a badge whose car or
    // player is gone.
    if (!m_baseCar || !playerCar)
        return {this};
    const auto& params = GlobalParams::instance().general;
    const PositionOnTrack &player = *playerCar->baseCar->positionOnTrack, &other = *m_baseCar->positionOnTrack;
    // From the player's rear bumper to the other's front one. With the player at 500, the other at
    // 480 and 2 metres from each position to its bumper, it is 500 - 2 - 480 - 2 = 16. It falls
    // below zero once the cars are level.
    const float distance = player.distanceFromStart - playerCar->baseCar->lengthRear() - other.distanceFromStart - m_baseCar->lengthFront();
    if (distance <= params.carRadarSwitchOffDistance)
        return {this};
    const float aside = other.acrossTrackSpline - player.acrossTrackSpline;
    // Held within a quarter turn because the sine falls again beyond it, and a car far to the side
    // would slide back to the middle. At 45 degrees and a clamp factor of 1 the badge stands at
    // 0.707 * 25, about 17.7 hundredths.
    const float angle = std::clamp(params.carRadarFOVFactor * std::atan2(aside, distance), -90 * DegToRad, 90 * DegToRad);
    Place(std::sin(angle) * params.carRadarClampFactor * 25);
    m_info->SetText(UIUtils::IntToStringAvoidAlloc(RoundDistance(int(distance))));
    return {this, true, distance, m_across};
}

void BaseRadar::Place(float across)
{
    m_across = across;
    RectTransform& place = RectOf(*this);
    // Hundredths become units of the parent's width: 20 in a parent 1000 wide gives 200. The
    // height stays as laid out.
    place.SetAnchoredPosition({across / 100 * RectOf(*object().parent()).size().x, place.anchoredPosition().y});
}

float BaseRadar::MoveOnOverlap()
{
    // Starts from the place already shifted, so repeated calls add up; the sign of the tuned
    // offset gives the direction.
    Place(m_across + GlobalParams::instance().general.carRadarOverlapOffset);
    return m_across;
}

void BaseRadar::SetAlpha(float alpha)
{
    Get<CanvasGroup>()->alpha = alpha;
}

int BaseRadar::RoundDistance(int metres)
{
    const auto& params = GlobalParams::instance().general;
    const int step = metres > params.carRadarFarDistance    ? params.carRadarFarDistancePrecision
                     : metres > params.carRadarNearDistance ? params.carRadarNearDistancePrecision : 1;
    // Whole-number division cuts down: with a step of 10, 47 metres show as 40. Steps of 1 or less
    // leave the number alone, which also keeps a zero from dividing.
    return step > 1 ? metres / step * step : metres;
}

void RadarRotator::LateUpdate()
{
    // At least 1, so that a parent without a width does not divide by zero.
    const float halfWidth = std::max(RectOf(*object().parent()).size().x / 2, 1.0f);
    transform().SetLocalRotation(Euler(0, 0, RectOf(*this).anchoredPosition().x / halfWidth * maxAngle));
}

// All together

static bool OverlapsNearer(std::span<const RadarStateInfo> radars, size_t index)
{
    // Compares only with the entries before this one, which are nearer and already have their
    // final place. For the nearest car that span is empty, so it is never moved.
    const float across = radars[index].acrossDistanceToPlayerCar;
    return std::ranges::any_of(radars.first(index), [across](const RadarStateInfo& nearer)
    {
        return std::abs(across - nearer.acrossDistanceToPlayerCar) < RadarsArranger::OVERLAP_DISTANCE;
    });
}

void RadarsArranger::Arrange(std::span<const Ref<BaseRadar>> radars)
{
    // Kept between calls to save allocations, hence the clearing first; calls must not overlap.
    static std::vector<RadarStateInfo> behind;
    behind.clear();
    for (const Ref<BaseRadar>& radar : radars)
        if (const RadarStateInfo state = radar->UpdatePosition(); state.isBehidPlayer)
            behind.push_back(state);
        else
            radar->SetAlpha(0);
    // Must come before the loop, where the index serves as rank by distance for both brightness
    // and precedence.
    std::ranges::sort(behind, {}, &RadarStateInfo::distanceToPlayerCar);
    for (size_t i = 0; i < behind.size(); ++i)
    {
        // Gives 1, 0.67 and 0.33 to the nearest three and 0 from the fourth on, which is why those
        // are not moved apart either.
        behind[i].radar->SetAlpha(Clamp01(1 - float(i) / MAX_CARS_ON_RADAR));
        constexpr int mostMoves = 10;                  // how far each goes is tuned, and may be nowhere
        for (int n = 0; n < mostMoves && i < MAX_CARS_ON_RADAR && OverlapsNearer(behind, i); ++n)
            behind[i].acrossDistanceToPlayerCar = behind[i].radar->MoveOnOverlap();    // the nearest car keeps its true place
    }
}

void RearRadars::Awake()
{
    // The patterns only serve for copying; Add switches each copy on by itself.
    for (const Ref<BaseRadar>& pattern : {m_rivalRadar, m_violatorRadar, m_policeRadar})
        pattern->object().SetActive(false);
    m_wanted = GlobalEventSystem<RadarWantedEvent>::Subscribe([this](auto& event) { CreateRadar(*event.racerCar->baseCar); });
    m_unwanted = GlobalEventSystem<RadarUnwantedEvent>::Subscribe([this](auto& event) { DeleteRadar(*event.racerCar->baseCar); });
    m_droppedOut = GlobalEventSystem<RacerCarDroppedOutEvent>::Subscribe([this](auto& event) { DeleteRadar(*event.racerCar->baseCar); });
    m_copActivated = GlobalEventSystem<CopActivatedEvent>::Subscribe([this](const CopActivatedEvent& event)
    {
        // In police mode a police car gets no badge; there CreateRadar uses the violators' pattern
        // for the racers.
        if (!event.isActivated)
            DeleteRadar(*event.copCar->baseCar);
        else if (!RaceGameCtx::IsPoliceMode())
            Add(*m_policeRadar, *event.copCar->baseCar);
    });
}

void RearRadars::CreateRadar(BaseCar& car)
{
    Add(RaceGameCtx::IsPoliceMode() ? *m_violatorRadar : *m_rivalRadar, car);
}

void RearRadars::Add(BaseRadar& pattern, BaseCar& car)
{
    // A car asked for twice still has a single badge, as the old one goes first.
    DeleteRadar(car);
    BaseRadar& radar = *m_radars.emplace_back(Instantiate(pattern, &object()));
    radar.object().SetActive(true);
    radar.Link(car);
    m_radarsUpdate.Reset(0);
}

void RearRadars::DeleteRadar(const BaseCar& car)
{
    const auto found = std::ranges::find_if(m_radars, [&](const Ref<BaseRadar>& radar) { return radar && radar->Watches(car); });
    if (found == m_radars.end())
        return;
    // Comes before the erasing, which makes the iterator invalid.
    Destroy((*found)->object());
    m_radars.erase(found);
    m_radarsUpdate.Reset(0);
}

void RearRadars::Update()
{
    if (m_radarsUpdate.IsReady(Time::Delta()))
        RadarsArranger::Arrange(m_radars);
}
