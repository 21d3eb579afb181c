#include "race/modes/BaseRace.h"
#include "core/Events.h"
#include "data/GlobalParams.h"
#include "data/StageRules.h"
#include "driving/CarHealth.h"
#include "driving/Driving.h"
#include "driving/input/PlayerCarControl.h"
#include "engine/Log.h"
#include "race/RaceScores.h"

// Its cars

bool BaseRace::Init(RaceManager& manager)
{
    m_manager = &manager;
    RaceGameCtx& context = *RaceGameCtx::instance;
    context.options = RaceGameCtx::All;
    context.SetFlag(RaceGameCtx::PoliceMode, stage().stageType == StageType::Police);
    context.SetFlag(RaceGameCtx::Multiplayer, stage().stageType == StageType::Multiplayer);

    CarsManager& cars = manager.cars;
    if (!cars.LoadTrafficData())
        return false;
    const StartPositionGenerator grid(*context.track);
    const int ownCar = stage().GetPlayerCarID();
    const PlayerCar* player = cars.SpawnPlayerCar(ownCar != -1 ? ownCar : RaceContextData::raceCarId, grid.GeneratePlayerStartPosition(), nullptr,
                                                  context.IsPoliceMode());
    if (!player)
        return false;
    manager.AddRacer(*player->racerCar);
    cars.PreloadTraffic();
    cars.SpawnRivalCars(stage(), GetRivalsStartPositions(grid), GlobalParams::instance().rivalsParams);
    for (const Ref<RivalCar>& rival : cars.rivals)
        manager.AddRacer(*rival->racerCar);
    cars.SpawnTraffic(stage());
    checkPoints = CreateCheckPoints();
    OnInit();
    return true;
}

std::vector<CheckPointInfo> BaseRace::CreateCheckPoints() const
{
    return {{.distanceRatio = 1}};
}

void BaseRace::Cleanup()
{
    PlayerCarControl::SetCarControlModifier(nullptr);
    manager().cars.ClearTraffic(true);
    manager().cars.DespawnAllRivalCars();
    manager().cars.DespawnPlayerCar();
    RaceGameCtx::instance->racers.clear();
}

// Its course

void BaseRace::OnStart()
{
    PlayerCarControl::SetCarControlModifier(this);
}

void BaseRace::OnEnd()
{
    PlayerCarControl::SetCarControlModifier(nullptr);
    const RacerCarRaceInfo* player = manager().GetPlayerCarRaceInfo();
    if (RaceSummary* summary = CurrentSummary(); summary && player && player->finished())
        summary->timeSpent = player->finishTime;
}

void BaseRace::PlayerCarControlModify(IControlScheme& scheme, float&, float&, float& brake, float&, bool&)
{
    if (brake > 0)
        scheme.DeactivateNitro();
}

void BaseRace::EndRaceForRivalCar(RacerCar& racer)
{
    CarHealth& health = GetOrAdd<CarHealth>(racer.object());
    const CarDroppedOutType reason = health.destroyed() ? CarDroppedOutType::Damaged : CarDroppedOutType::Neutralized;
    Destroy(health);
    RacerCarRaceInfo* info = RaceGameCtx::GetRaceInfo(racer);
    if (!info)
        return;
    info->failed = true;
    const bool isPlayer = RaceGameCtx::IsPlayerCar(racer);
    GlobalEventSystem<RacerCarDroppedOutEvent>::Raise({&racer, isPlayer, info->position});
    if (!isPlayer)
        GlobalEventSystem<ViolatorCarDroppedOutEvent>::Raise({&racer, reason});
    manager().EndRaceForOneCar(racer);
}

// Its result

int BaseRace::MaxSuccessPosition() const
{
    return GlobalParams::instance().general.raceMaxSuccessPosition(RaceContextData::lastRaceType);
}

void BaseRace::SetResult(bool success, int rank) const
{
    RaceSummary* summary = CurrentSummary();
    if (!summary)
        return;
    summary->isCompletionSuccessful = success;
    summary->finishRank = rank;
}

void BaseRace::SetResultByPosition() const
{
    const RacerCarRaceInfo* player = manager().GetPlayerCarRaceInfo();
    if (player && player->finished())
        SetResult(player->position <= MaxSuccessPosition(), player->position);
    else
        SetResult(false, -1);
}

// Against the clock

void TimeLimitedRace::OnStart()
{
    BaseRace::OnStart();
    m_timer = std::make_unique<Races::RaceTimer>(manager());
    SoloRaceTimeSetup& time = stage().raceTimeSetup;
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    if (computesGoldTime())
        time.goldTime = GetAutoCalcTime();
    time.SetExtraTime(GetStageExtraTime(stage(), player->meta->id(), RaceContextData::lastRaceType));
    SetTimeLimit(float(time.GetTime()), false);
}

// What the player's car needs from here on the racing line, and a little more
int TimeLimitedRace::GetAutoCalcTime() const
{
    const RaceGameCtx& context = *RaceGameCtx::instance;
    const Car& car = *manager().cars.playerCar->baseCar->car;
    const std::optional<float> seconds = context.speedMapCalculator.GetDistanceTravelTime(
        car, context.speedMapCalculator.GetSpeedMap(car), manager().cars.GetPlayerDistance(), context.finishDistance);
    if (!seconds)
        return stage().raceTimeSetup.goldTime;
    return int(std::ceil(*seconds * GlobalParams::instance().timeParams.autoCalcGoldTimeFactor));
}

void TimeLimitedRace::SetTimeLimit(float seconds, bool force)
{
    m_timer->Init(force ? seconds : std::max(seconds - manager().raceTime(), 0.0f), endRaceDelay());
}

void TimeLimitedRace::OnEnd()
{
    BaseRace::OnEnd();
    const RacerCarRaceInfo* player = manager().GetPlayerCarRaceInfo();
    const bool hasResult = player && player->finished() && !player->failed;
    const int rank = hasResult ? GetFinishRankForTime(stage(), player->finishTime) : -1;
    SetResult(rank != -1 && rank <= MaxSuccessPosition(), rank);
}
