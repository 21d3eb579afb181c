#include "race/RaceManager.h"
#include "audio/Audio.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "driving/CarResetToTrack.h"
#include "driving/Driving.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "guidance/Guidance.h"
#include "race/Checkpoints.h"
#include "race/CutsceneManager.h"
#include "race/RaceEvents.h"
#include "race/RaceScores.h"
#include "race/StandInDriver.h"
#include "race/modes/BaseRace.h"

static std::vector<RacerCarRaceInfo>& Racers()
{
    return RaceGameCtx::instance->racers;
}

RaceManager::RaceManager() = default;
RaceManager::~RaceManager() = default;

// The course of a race

bool RaceManager::Init()
{
    CleanupCurrentRace();
    RaceGameCtx& context = *RaceGameCtx::instance;
    context.raceManager = *this;
    context.carsManager = &cars;
    context.finishDistance = float(context.stageMeta->finishDistance);
    context.isPlaying = false;
    context.racers.clear();
    m_started = m_ended = false;
    m_raceTime = 0;
    m_race = MakeRace(context.stageMeta->stageType);
    if (!m_race->Init(*this))
        return false;
    m_checkpoints = FindComponent<CheckpointManager>();
    if (!m_checkpoints)
        m_checkpoints = object().Add<CheckpointManager>();
    context.checkpointManager = m_checkpoints;
    m_checkpoints->Init(m_race->checkPoints, context.finishDistance);
    return true;
}

void RaceManager::BeforeRaceInit()
{
    m_race->BeforeRaceInit();
}

void RaceManager::StartRace()
{
    if (m_started || m_ended)
        return;
    for (RacerCarRaceInfo& info : Racers())
    {
        info.finishTime = 0;
        info.lastPassedCheckpointIndex = -1;
        info.failed = false;
    }
    m_startTime = RaceContextData::IsStageType(StageType::Multiplayer) ? CutsceneManager::leagueIntro : raceTime();
    m_race->OnStart();
    TutorialHelper::ProcessRaceStarted(m_race->stageId());
    if (PlayerCar::isDrivenByAI)
        cars.playerCar->object().Add<StandInDriver>();
    m_started = RaceGameCtx::instance->isPlaying = true;
    m_carsStepped = BaseCarUpdater::PostFixedUpdateEvent.Subscribe([this]
    {
        UpdatePositions();
        PassGates();
    });
    m_carsUpdated = BaseCarUpdater::PostUpdateEvent.Subscribe([this] { UpdatePositions(); });
    GlobalEventSystem<RaceStartedEvent>::Raise({});
}

void RaceManager::EndRace()
{
    if (!m_started || m_ended)
        return;
    m_race->OnEnd();
    m_ended = true;
    RaceGameCtx::instance->isPlaying = false;
    for (size_t i = 0; i < Racers().size(); ++i)
        if (const RacerCarRaceInfo& info = Racers()[i]; !info.failed && !info.finished())
            EndRaceForOneCar(*info.racerCar);
        else if (!info.failed && !RaceGameCtx::IsPlayerCar(*info.racerCar))
            RollOut(info);
    m_carsStepped.End();
    m_carsUpdated.End();
    GlobalEventSystem<RaceEndedEvent>::Raise({});
}

void RaceManager::ForceExit()
{
    RaceManager* manager = RaceGameCtx::instance ? RaceGameCtx::instance->raceManager.get() : nullptr;
    RaceSummary* summary = CurrentSummary();
    if (!manager || !summary)                          // left before the start: the last race's result stays
        return;
    summary->forceExit = true;
    manager->EndRace();
}

void RaceManager::Cleanup()
{
    if (m_checkpoints)
        m_checkpoints->Cleanup();
    CleanupCurrentRace();
}

void RaceManager::CleanupCurrentRace()
{
    if (m_race)
        m_race->Cleanup();
    m_race = nullptr;
}

void RaceManager::FixedUpdate()
{
    if (!m_race)
        return;
    if (m_race->allowRaceTimer)
        m_raceTime += Time::FixedStep;
    m_race->OnFixedUpdate(raceTime());
    cars.FixedUpdate(Time::FixedStep);
    if (m_ended || Info(RaceContextData::lastStageType()).isPursuit)
        PutBackOnRoad();
}

// The player looks at his car for as long as the result is open, and nobody offers him to put it back. In a pursuit nobody does it
// for him: he would lie at the foot of a cliff, or stand against a wreck, while the others drive all the way to the finish.
void RaceManager::PutBackOnRoad()
{
    constexpr float stuck = 5;                         // km/h
    CarResetToTrack* reset = cars.playerCar ? cars.playerCar->Get<CarResetToTrack>() : nullptr;
    float patience = m_ended ? 1.5f : 6;               // seconds; he may still get back by himself
    if (reset && reset->IsLeavingLand())
        patience = 0;
    const bool isStuck = reset && !m_ended && cars.playerCar->baseCar->curSpeedKPH() < stuck && !reset->IsSlowOnRoadByWill();
    const bool needsHelp = (isStuck || (reset && reset->IsOffRoad())) && (m_ended || !reset->IsUpsideDown());      // on his roof he is out
    m_offRoadFor = needsHelp ? m_offRoadFor + Time::FixedStep : 0;
    if (m_offRoadFor > patience && reset->DoReset())
        m_offRoadFor = 0;
}

void RaceManager::Update()
{
    if (m_race && m_started && !m_ended)
        m_race->OnUpdate(Time::Delta());
}

// The world stays centred on the player.
void RaceManager::LateUpdate()
{
    const FloatingOrigin* origin = FloatingOrigin::instance();
    if (const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar(); player && origin && origin->anchor)
        origin->anchor->transform().SetPosition(player->transform().position());
}

// Racers

void RaceManager::AddRacer(RacerCar& racer)
{
    if (!RaceGameCtx::GetRaceInfo(racer))
        Racers().push_back({.racerCar = racer});
}

void RaceManager::RemoveRacer(const RacerCar& racer)
{
    std::erase_if(Racers(), [&](const RacerCarRaceInfo& info) { return info.racerCar == &racer; });
}

void RaceManager::EndRaceForOneCar(RacerCar& racer)
{
    RacerCarRaceInfo* info = RaceGameCtx::GetRaceInfo(racer);
    if (!info)
        return;
    info->finishTime = raceTime();
    if (racer.baseCar->isGhost)                        // it goes on as it was recorded
        return;
    racer.nitro->SetActivated(false);                  // it would burn for ever: a finished car spends none
    if (RaceGameCtx::IsPlayerCar(racer))
        EndRace();
    info = RaceGameCtx::GetRaceInfo(racer);
    if (m_ended || info->failed || !HasCrossedFinish(*info))
        RollOut(*info);                                // else he races on until the player has arrived, or he would stand in his way
}

// Past the finish a car only brakes for bends and for others, and so does whoever comes behind the player then. All others stop.
void RaceManager::RollOut(const RacerCarRaceInfo& info)
{
    BaseCar& car = info.baseCar();
    if (car.isGhost)                                   // it goes on as it was recorded
        return;
    RaceCarControlType driver = RaceCarControlType::ForFinish;
    if (m_race)
        driver = RaceGameCtx::IsPlayerCar(*info.racerCar) ? m_race->endRacePlayerCarControlType : m_race->endRaceRivalCarControlType;
    CarUtils::SetControlType(car, driver);
    const RacerCarRaceInfo* player = GetPlayerCarRaceInfo();
    if (!info.failed && (HasCrossedFinish(info) || (player && HasCrossedFinish(*player))))
        car.aiAgent->forceBrake.reset();
}

// The first on the road comes first. A gate may end the race, or change who is where.
void RaceManager::PassGates()
{
    const auto isPastNext = [this](const RacerCarRaceInfo& info)
    {
        const int next = info.lastPassedCheckpointIndex + 1;
        return !info.failed && !info.finished() && next < m_checkpoints->checkpointCount() &&
               info.distanceFromStart() >= m_checkpoints->GetDistance(next);
    };
    while (!m_ended)
    {
        const auto found = std::ranges::find_if(Racers(), isPastNext);
        if (found == Racers().end())
            return;
        PassNextGate(*found);
    }
}

void RaceManager::PassNextGate(RacerCarRaceInfo& info)
{
    RacerCar& car = *info.racerCar;
    if (m_checkpoints->IsFinish(++info.lastPassedCheckpointIndex))
        info.finishTime = raceTime();
    else if (RaceGameCtx::IsPlayerCar(car))
        SoundFxManager::PlayUI(SoundFxType::Checkpoint);
    m_race->OnCheckpointCarReached(car);
}

bool RaceManager::HasCrossedFinish(const RacerCarRaceInfo& info) const
{
    return m_checkpoints && info.lastPassedCheckpointIndex >= 0 && m_checkpoints->IsFinish(info.lastPassedCheckpointIndex);
}

// Standings

// Within a centimetre cars keep their places, or the display would flicker.
bool IsAhead(const RacerCarRaceInfo& a, float distanceOfA, const RacerCarRaceInfo& b, float distanceOfB)
{
    if (std::abs(distanceOfA - distanceOfB) < 0.01f)
        return a.position < b.position;
    return distanceOfA > distanceOfB;
}

// Not with std::sort: with ties like these the order of three close cars can run in a circle.
void RaceManager::UpdatePositions()
{
    std::vector<RacerCarRaceInfo>& racers = Racers();
    const auto isAhead = [](const auto& a, const auto& b) { return IsAhead(a, a.distanceFromStart(), b, b.distanceFromStart()); };
    for (size_t i = 1; i < racers.size(); ++i)
        for (size_t k = i; k > 0 && isAhead(racers[k], racers[k - 1]); --k)
            std::swap(racers[k], racers[k - 1]);
    for (size_t i = 0; i < racers.size(); ++i)
        if (!racers[i].finished())
            racers[i].position = int(i) + 1;
}

RacerCarRaceInfo* RaceManager::GetPlayerCarRaceInfo() const
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    return player ? RaceGameCtx::GetRaceInfo(*player->racerCar) : nullptr;
}

RacerCarRaceInfo* RaceManager::GetRaceInfoByPosition(int position) const
{
    const auto found = std::ranges::find(Racers(), position, &RacerCarRaceInfo::position);
    return found == Racers().end() ? nullptr : &*found;
}

int RaceManager::activeRacersCount() const
{
    return int(std::ranges::count(Racers(), false, &RacerCarRaceInfo::failed));
}

float RaceManager::GetRaceProgress(float distanceFromStart) const
{
    const float finish = RaceGameCtx::instance->finishDistance;
    return finish > 0 ? Clamp01(distanceFromStart / finish) : 0;
}

float RaceManager::GetRaceProgress(const RacerCar& racer) const
{
    return GetRaceProgress(racer.baseCar->positionOnTrack->distanceFromStart);
}
