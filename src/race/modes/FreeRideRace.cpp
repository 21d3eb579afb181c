/*
 * Runs an endless ride in which the player meets one rival at a time and may challenge him to a
 * duel. The fixed step drives a small state machine: it spawns a rival if there is none, looks for
 * a challenge, waits, lines the rival up, and watches the gap during the duel. The steps between
 * these states come from outside through TryStartDuel, StartDuel and DuelEnd, each of which does
 * nothing in the wrong state. Almost all decisions rest on the signed gap between the two cars.
 * LetRivalRace switches the rival between calm cruising and racing.
 */
#include "race/modes/FreeRideRace.h"
#include "campaign/Campaign.h"
#include "data/records/SideModeRecords.h"
#include "driving/CarResetToTrack.h"
#include "driving/CollisionResponses.h"
#include "driving/Driving.h"
#include "engine/physics/Physics.h"
#include "race/RaceEvents.h"

static const GlobalParams::FreeRideParams& RideTuning()
{
    return GlobalParams::instance().freeRideParams;
}

// Null when no race is loaded or when it is of another kind, so callers have to check.
FreeRideRace* FreeRideRace::instance()
{
    const RaceGameCtx* context = RaceGameCtx::instance;
    return context && context->raceManager ? dynamic_cast<FreeRideRace*>(context->raceManager->currentRace()) : nullptr;
}

// The ride

bool FreeRideRace::OnInit()
{
    FreeRideManager::RandomizeDifficultyMeta();
    if (!BaseRace::OnInit())
        return false;
    // May be null, for instance when rivals are switched off; OnFixedUpdate then tries to spawn
    // one.
    m_rivalCar = manager().cars.GetRivalCar(0);
    return true;
}

void FreeRideRace::OnStart()
{
    BaseRace::OnStart();
    LetRivalRace(false);
    BaseCar& player = *manager().cars.playerCar->baseCar;
    // Both the first contact and a lasting one go to the same handler. Scraping along a fence thus
    // keeps renewing the time of the last hit.
    m_hit = player.CollisionEnterEvent.Subscribe(Bind<&FreeRideRace::OnPlayerHit>(this));
    m_scrape = player.CollisionStayEvent.Subscribe(Bind<&FreeRideRace::OnPlayerHit>(this));
}

// One branch is taken in each step, so a newly spawned rival is looked at in the next one. The
// last branch serves DuelWaiting: the offer is withdrawn as soon as the player no longer
// challenges.
void FreeRideRace::OnFixedUpdate(float)
{
    if (!RaceGameCtx::instance->isPlaying)
        return;
    m_maxSpeed = std::max(m_maxSpeed, manager().cars.playerCar->baseCar->curSpeedKPH());
    if (!m_rivalCar)
        SpawnNewRival();
    else if (m_state == PlayerRaceState::Default)
        LookForDuel();
    else if (m_state == PlayerRaceState::DuelPrepare)
        AlignRival();
    else if (isDuel())
        WatchGap();
    else if (!IsPlayerChallenging())
        DenyDuel();
}

void FreeRideRace::OnEnd()
{
    BaseRace::OnEnd();
    FreeRideManager::AddRaceTotalStatistics(manager().cars.GetPlayerDistance() / 1000, stage().order, m_maxSpeed);
    // Leaving in the middle of a duel is entered as a lost one. The state may be reset only after
    // this test.
    if (isDuel())
        FreeRideManager::AddRaceDuelStatistics(false, stage().order);
    m_state = PlayerRaceState::Default;
}

// Its rivals

std::vector<StartPosition> FreeRideRace::GetRivalsStartPositions() const
{
    if (!RideTuning().isRivalsAvailable)
        return {};
    // Measured from where the player is now, since the same method serves the start and each later
    // spawn.
    const float distance = manager().cars.GetPlayerDistance() + RideTuning().spawnDistanceForNewRival;
    std::vector<StartPosition> positions = grid().GenerateRivalsStartPositionForFreeRide(distance);
    for (StartPosition& position : positions)
        position.runAtStart = true;                    // from a standstill he would be passed before he cruises
    return positions;
}

// Shifts the player's class by the steps between the difficulty and Normal: one step above makes
// Class3 into Class4. A result outside Class1 to Class6 falls back to the player's own class and
// not to the nearest bound.
CarClass GetRivalClassForDuel(CarClass playerClass, UnifiedDifficulty difficulty)
{
    const int wanted = int(playerClass) + int(difficulty) - int(UnifiedDifficulty::Normal);
    return wanted < int(CarClass::Class1) || wanted > int(CarClass::Class6) ? playerClass : CarClass(wanted);
}

// All on copies: the tuning and the difficulty's row serve other races and other cars too.
void FreeRideRace::SpawnNewRival()
{
    const std::vector<StartPosition> positions = GetRivalsStartPositions();
    // No difficulty is drawn when there is no place for a rival. After any early return m_rivalCar
    // is still null, so the next fixed step tries again.
    const FreeRideRivalsDifficultyMeta* difficulty = positions.empty() ? nullptr : FreeRideManager::RandomizeDifficultyMeta();
    if (!difficulty || difficulty->RivalsData.empty())
        return;
    CarsManager& cars = manager().cars;
    const CarClass carClass = GetRivalClassForDuel(cars.playerCar->meta->carClass, difficulty->Difficulty);
    stage().rivalsData = difficulty->RivalsData;
    // Entries that name their cars keep them; the others may use all rival cars of the chosen
    // class.
    for (RivalData& rival : stage().rivalsData)
        if (rival.carIds.empty())
            for (const RivalCarMetaVask* car : CarUtils::GetRivalCarMetaVasks(std::vector{carClass}))
                rival.carIds.push_back(car->id());
    GlobalParams::RivalsParams params = GlobalParams::instance().rivalsParams;
    params.ratingDeltaVariationMin = difficulty->RatingDeltaMin;
    params.ratingDeltaVariationMax = difficulty->RatingDeltaMax;
    cars.SpawnRivalCars(stage(), positions, params);

    m_rivalCar = cars.GetRivalCar(0);
    if (!m_rivalCar)
        return;
    // He joins a race that is already running, so he is entered, prepared and started here one by
    // one, and only then slowed to his calm pace.
    manager().AddRacer(*m_rivalCar->racerCar);
    PrepareRival(*m_rivalCar);
    m_rivalCar->racerCar->StartRace();
    LetRivalRace(false);
}

void FreeRideRace::LetRivalRace(bool flatOut)
{
    if (!m_rivalCar)
        return;
    RezoAICarAgent& driver = *m_rivalCar->baseCar->aiAgent;
    // Clears what AlignRival has set. Its brake is a forced value that would stay in place and
    // hold him back in the duel or after a refusal.
    driver.forceBrake.reset();
    driver.forceAccel.reset();
    driver.maxThrottle = 1;
    driver.SetExtBrake(0);
    driver.extSpeedLimitMPS = flatOut ? 0 : RideTuning().rivalCalmSpeedMPH;
    m_rivalCar->SetRubberBandingActive(flatOut);       // its nitro would carry him off before anybody has challenged him
    m_rivalCar->racerCar->nitro->SetActivated(false);
}

// Positive while the rival is ahead, negative when the player has passed him. Without a rival it
// is 0, which looks like side by side, so callers have to test for the rival themselves.
float FreeRideRace::GetDistanceBetweenPlayerAndRival() const
{
    return m_rivalCar ? m_rivalCar->baseCar->positionOnTrack->distanceFromStart - manager().cars.GetPlayerDistance() : 0;
}

bool FreeRideRace::IsPlayerHoldDistanceBetweenRival() const
{
    const float gap = GetDistanceBetweenPlayerAndRival();
    // The forward zone limits how far the player may be ahead, the backward zone how far he may be
    // behind.
    return m_rivalCar && gap > -RideTuning().forwardDuelActivationZone && gap < RideTuning().backwardDuelActivationZone;
}

float FreeRideRace::GetSpeedForChallenge() const
{
    constexpr float closesIn = 2.5f, slowest = 8;      // seconds, m/s
    const float gap = GetDistanceBetweenPlayerAndRival();
    if (!m_rivalCar || gap < 0 || isDuel() || !FreeRideManager::IsDuelPossible())
        return 0;
    if (m_state == PlayerRaceState::DuelPrepare)
        return RideTuning().rivalCalmSpeedMPH;
    // Aims for the middle of the backward zone within closesIn seconds. With a zone of 30 m, a gap
    // of 65 m and a rival at 20 m/s, that is 20 + (65 - 15) / 2.5 = 40 m/s. Closer than the
    // middle, the term turns negative and the player is slowed, but not below slowest.
    return std::max(m_rivalCar->baseCar->state.speedMPS + (gap - RideTuning().backwardDuelActivationZone / 2) / closesIn, slowest);
}

// Before a duel

void FreeRideRace::OnPlayerHit(const Collision& hit)
{
    // Something without a body that is not ground counts as a fence, and there a mere touch is
    // enough. Any other contact has to be a crash.
    const bool isFence = !hit.body && !IsGround(hit);
    if (isFence || IsCrash(*manager().cars.playerCar->baseCar, hit))
        m_hitAt = manager().raceTime();
}

bool FreeRideRace::IsPlayerInControl() const
{
    constexpr float shock = 4;                         // seconds
    // A hit at 10 s of race time keeps the player out of a challenge until just after 14 s.
    return manager().raceTime() - m_hitAt > shock && !manager().cars.playerCar->Get<CarResetToTrack>()->IsOffRoad();
}

bool FreeRideRace::IsPlayerChallenging() const
{
    constexpr float longestRest = 5;                   // seconds, on a straight road
    return GetHandsRest() < longestRest && IsPlayerHoldDistanceBetweenRival() && IsPlayerInControl();
}

void FreeRideRace::LookForDuel()
{
    constexpr float roadBehind = 140;                  // metres; further back an endless road is taken up again
    const float gap = GetDistanceBetweenPlayerAndRival();
    // The first test works in both directions, the second only for a rival left behind. Once he is
    // gone, IsPlayerChallenging is false without a rival, so the method leaves below and the next
    // step spawns another.
    if (std::abs(gap) > std::abs(RideTuning().distanceToDespawnRival) || gap < -roadBehind)
    {
        manager().cars.DespawnAllRivalCars();
        m_rivalCar = nullptr;
    }
    if (!IsPlayerChallenging() || !FreeRideManager::IsDuelPossible())  // he may yet get the coins or the fuel beside his rival
        return;
    m_state = PlayerRaceState::DuelWaiting;
    CarReadyToStartDuelEvent.Raise();
}

// The way back from waiting as well as from lining up, so the rival's forced brake has to be
// released here too.
void FreeRideRace::DenyDuel()
{
    m_state = PlayerRaceState::Default;
    LetRivalRace(false);
    CarDenyStartDuelEvent.Raise();
}

bool FreeRideRace::TryStartDuel()
{
    if (m_state != PlayerRaceState::DuelWaiting)
        return false;
    // Asked again, because what made the duel possible may have changed since the offer was
    // raised.
    if (FreeRideManager::IsDuelPossible())
        m_state = PlayerRaceState::DuelPrepare;
    else
        DenyDuel();
    return m_state == PlayerRaceState::DuelPrepare;
}

// He waits for the player, and then keeps a car's length before him.
void FreeRideRace::AlignRival()
{
    // Four bands of the gap. Beyond 10 m he brakes harder the farther he is ahead: 25 m gives 2.5.
    // From 6 to 10 m he takes on the player's speed in his own direction. Below 6 m he is pushed
    // forward, and once the player is more than 3 m ahead the duel is off.
    constexpr float farthest = 10, nearest = 6, overtaken = -3;    // metres
    // Small because it compounds with each step: a hundred steps in a row would double his speed.
    constexpr float push = 1.007f;                     // on his speed, in each step
    const float gap = GetDistanceBetweenPlayerAndRival();
    if (gap < overtaken || !IsPlayerInControl())
        return DenyDuel();
    BaseCar& rival = *m_rivalCar->baseCar;
    rival.aiAgent->forceBrake = gap > farthest ? gap / farthest : 0;
    const Vector3 velocity = rival.cachedRigidbody->velocity();
    if (gap < nearest)
        rival.cachedRigidbody->SetVelocity(velocity * push);
    else if (gap <= farthest)
        rival.cachedRigidbody->SetVelocity(Normalize(velocity) * manager().cars.playerCar->baseCar->state.speedMPS);
}

// The duel

void FreeRideRace::StartDuel()
{
    if (m_state != PlayerRaceState::DuelPrepare)
        return;
    FreeRideManager::StartDuel();
    // With this state AlignRival is no longer called, so LetRivalRace can clear the forced brake
    // below without it being set again.
    m_state = PlayerRaceState::Duel;
    FreeRideDuelStartEvent.Raise();
    LetRivalRace(true);
    GlobalEventSystem<RadarWantedEvent>::Raise({m_rivalCar->racerCar.get()});
}

void FreeRideRace::WatchGap()
{
    const bool isWide = std::abs(GetDistanceBetweenPlayerAndRival()) > float(RideTuning().distanceToEndDuel);
    const PlayerRaceState state = isWide ? PlayerRaceState::DuelEnd : PlayerRaceState::Duel;
    // The exchange yields the old state, so the event is raised only when the gap crosses the
    // limit: true starts the countdown, false calls it off because the cars have closed up again.
    if (std::exchange(m_state, state) != state)
        StartFinishCountdownEvent.Raise(isWide);
}

void FreeRideRace::DuelEnd()
{
    // If the gap has narrowed in the meantime, WatchGap has set the state back to Duel and this
    // call changes nothing.
    if (m_state != PlayerRaceState::DuelEnd)
        return;
    // A negative gap means that the rival is behind. It is read once, so the reward, the
    // statistics and the event agree on the winner.
    const bool isWin = GetDistanceBetweenPlayerAndRival() < 0;
    m_state = PlayerRaceState::Default;
    FreeRideManager::GiveReward(isWin);
    FreeRideManager::AddRaceDuelStatistics(isWin, stage().order);
    LetRivalRace(false);
    FreeRideDuelEndEvent.Raise(isWin);
    GlobalEventSystem<RadarUnwantedEvent>::Raise({m_rivalCar->racerCar.get()});
}
