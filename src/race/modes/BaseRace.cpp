/*
 * Carries a race mode from spawning its cars to writing its result, with timed races built on top.
 * Init comes first and brings in the player, the rivals, the traffic and the checkpoints; OnStart
 * then hooks the mode into the player's controls, and OnEnd and Cleanup unhook it. Cars that drop
 * out are marked as failed before their race is ended. The outcome goes into the current
 * RaceSummary, where the first reason for a loss is the one that stays.
 */
#include "race/modes/BaseRace.h"
#include "audio/Audio.h"
#include "campaign/StageMetaWrapper.h"
#include "data/rules/StageRules.h"
#include "data/tuning/GlobalParams.h"
#include "driving/Driving.h"
#include "driving/RivalsSettings.h"
#include "driving/input/PlayerCarControl.h"
#include "engine/sound/Sound.h"
#include "garage/Garage.h"
#include "race/RaceEvents.h"
#include "race/RaceScores.h"
#include "race/StageModifiers.h"
#include "render/CameraSwitch.h"

// Its cars

bool BaseRace::Init(RaceManager& manager)
{
    m_manager = &manager;
    return OnInit();
}

bool BaseRace::OnInit()
{
    CarsManager& cars = manager().cars;
    // The -1 asks for the car that the stage or the player has chosen. Without a player's car the
    // mode cannot start.
    if (!cars.PreInit() || !SpawnPlayer(-1))
        return false;
    cars.PreloadTraffic();
    cars.SpawnRivalCars(stage(), GetRivalsStartPositions(), GlobalParams::instance().rivalsParams);
    // All rivals are entered as racers before the first is prepared, so listeners to the event of
    // PrepareRival find the whole field.
    for (const Ref<RivalCar>& rival : cars.rivals)
        manager().AddRacer(*rival->racerCar);
    for (const Ref<RivalCar>& rival : cars.rivals)
        PrepareRival(*rival);
    cars.SpawnTraffic(stage());
    checkPoints = CreateCheckPoints();
    return true;
}

int BaseRace::GetRaceCarId() const
{
    const int own = stage().GetPlayerCarID();
    return own != -1 ? own : CarSelection::GetRaceSelectedCarId();
}

bool BaseRace::SpawnPlayer(int newCarId)
{
    CarsManager& cars = manager().cars;
    StartPosition position = GetPlayerStartPosition();
    // A change of car during the race: the new one takes the old one's place, read before the
    // spawn. It faces along the road and not as the old car did, which may have been spun round.
    if (newCarId != -1 && cars.playerCar)
    {
        const PositionOnTrack& place = *cars.playerCar->baseCar->positionOnTrack;
        position = {cars.playerCar->transform().position(), LookRotation(place.basisFront, place.basisNormal), false, place.distanceFromStart};
    }
    PlayerCar* player = cars.SpawnPlayerCar(newCarId != -1 ? newCarId : GetRaceCarId(), position, nullptr, RaceGameCtx::IsPoliceMode());
    if (!player)
        return false;
    manager().AddRacer(*player->racerCar);
    if (CameraSwitch::instance)
        CameraSwitch::instance->SetTarget(player->baseCar.get());
    OnSpawnPlayer();
    return true;
}

void BaseRace::PrepareRival(RivalCar& rival)
{
    GlobalEventSystem<RivalJoinedEvent>::Raise({rival.racerCar.get()});
}

void BaseRace::BeforeRaceInit()
{
    if (!RaceContextData::raceMetaWrapper || !RaceContextData::raceMetaWrapper->showRivalRadars)
        return;
    for (const Ref<RivalCar>& rival : manager().cars.rivals)
        GlobalEventSystem<RadarWantedEvent>::Raise({rival->racerCar.get()});
}

std::vector<CheckPointInfo> BaseRace::CreateCheckPoints() const
{
    if (!HasFinish(stage()))
        return {};
    // One checkpoint at the full distance, which is the finish.
    return {{.distanceRatio = 1}};
}

void BaseRace::Cleanup()
{
    PlayerCarControl::SetCarControlModifier(nullptr);
    manager().cars.ClearTraffic(true);
    manager().cars.DespawnAllRivalCars();
    // The camera lets go of the player's car before that car is despawned.
    if (CameraSwitch::instance)
        CameraSwitch::instance->SetTarget(nullptr);
    manager().cars.DespawnPlayerCar();
}

// Its course

void BaseRace::OnStart()
{
    PlayerCarControl::SetCarControlModifier(this);
}

void BaseRace::OnEnd()
{
    PlayerCarControl::SetCarControlModifier(nullptr);
    for (const WatchedHealth& rival : m_rivalCarsHealth)       // it is decided: nobody is caught in the finish film
        if (rival.health)
            rival.health->damageType = DamageType::None;
    // The time is noted only for a player who finished, so the summary's value otherwise stays as
    // it was.
    const RacerCarRaceInfo* player = manager().GetPlayerCarRaceInfo();
    if (RaceSummary* summary = CurrentSummary(); summary && player && player->finished())
        summary->timeSpent = player->finishTime;
}

void BaseRace::PlayerCarControlModify(IControlScheme& scheme, float& steering, float& acceleration, float& brake, float& handbrake,
                                      bool& activateNitro)
{
    if (brake > 0)
        scheme.DeactivateNitro();
    // Automatic acceleration presses the throttle without the player, so it does not count as a
    // sign of him.
    const bool holdsPedal = brake > 0 || handbrake > 0 || (acceleration > 0 && !scheme.IsAutoAcceleration());
    if (steering != 0 || holdsPedal || activateNitro)
        m_steeredAt = manager().raceTime();
}

// With automatic acceleration his car also drives into others without him.
float BaseRace::GetHandsRest() const
{
    // With his last input at 12 seconds and the race at 15, this gives 3. A car driven by AI never
    // counts as left alone.
    return PlayerCar::isDrivenByAI ? 0 : manager().raceTime() - m_steeredAt;
}

void BaseRace::FailPlayer(const char* why)
{
    // The reason goes in first, because any later one is ignored, and the failure is marked before
    // the race is ended for the car. The player must already be entered as a racer.
    TellWhyLost(why);
    RacerCarRaceInfo& player = *manager().GetPlayerCarRaceInfo();
    player.failed = true;
    EndRaceForOneCar(*player.racerCar);
}

// Rivals that are taken out

void BaseRace::WatchRivalHealth(CarHealth& health)
{
    // The subscription is kept beside the health it belongs to, so that EndRaceForRivalCar can end
    // just this one.
    m_rivalCarsHealth.push_back({health, health.DestroyedEvent.Subscribe([this](RacerCar& racer) { EndRaceForRivalCar(racer); })});
}

bool BaseRace::IsAllRivalsDestroyed() const
{
    // A health that is gone counts as destroyed, since EndRaceForRivalCar removes it. With no
    // rival watched the answer is true.
    return std::ranges::all_of(m_rivalCarsHealth, [](const WatchedHealth& rival) { return !rival.health || rival.health->destroyed(); });
}

void BaseRace::EndRaceForRivalCar(RacerCar& racer)
{
    RacerCarRaceInfo* info = RaceGameCtx::GetRaceInfo(racer);
    if (!info)
        return;
    info->failed = true;
    // Copied now, so that the event below reports the place held at the moment of dropping out.
    const int position = info->position;
    CarDroppedOutType reason = CarDroppedOutType::Neutralized;
    if (CarHealth* health = racer.Get<CarHealth>())
    {
        // Asked before the health is set to 0 below, or a car that was stopped undamaged could not
        // be told from a wrecked one.
        if (health->destroyed())
            reason = CarDroppedOutType::Damaged;
        // The watch ends before the health is set to 0, which could otherwise raise the same event
        // and lead back into this method.
        for (WatchedHealth& watched : m_rivalCarsHealth)
            if (watched.health == health)
                watched.destroyed.End();
        health->SetHealth(0);
        Destroy(*health);
    }
    SoundFxManager::PlayWorld(GetEndRaceForRivalCarAudioClip(), racer.baseCar->state.position, false, 1, 0);
    const bool isPlayer = RaceGameCtx::IsPlayerCar(racer);
    GlobalEventSystem<RacerCarDroppedOutEvent>::Raise({&racer, isPlayer, position});
    if (!isPlayer)
        GlobalEventSystem<ViolatorCarDroppedOutEvent>::Raise({&racer, reason});
    EndRaceForOneCar(racer);
}

std::shared_ptr<const SoundClip> BaseRace::GetEndRaceForRivalCarAudioClip() const
{
    static RandomSequence& choice = *new RandomSequence;    // the race goes on the same, whatever is heard
    const auto settings = RivalsSettings::Load();
    if (!settings || settings->endRaceForRivalCarAudioClips.empty())
        return nullptr;
    const std::vector<std::string>& clips = settings->endRaceForRivalCarAudioClips;
    return LoadResource<SoundClip>(clips[size_t(choice.Next(int(clips.size())))]);
}

// Its result

int BaseRace::MaxSuccessPosition() const
{
    return GlobalParams::instance().general.raceMaxSuccessPosition(RaceContextData::lastRaceType);
}

void BaseRace::SetResult(bool success, int rank, const char* whyLost) const
{
    RaceSummary* summary = CurrentSummary();
    if (!summary)
        return;
    summary->isCompletionSuccessful = success;
    summary->finishRank = rank;
    // A success wipes out a reason noted earlier, while a failure keeps it: what FailPlayer has
    // told is not replaced by the general reason given here.
    if (success)
        summary->whyLost = nullptr;
    else
        TellWhyLost(whyLost);
}

void BaseRace::TellWhyLost(const char* why) const
{
    if (RaceSummary* summary = CurrentSummary(); summary && !summary->whyLost)
        summary->whyLost = why;
}

void BaseRace::SetResultByPosition() const
{
    const RacerCarRaceInfo* player = manager().GetPlayerCarRaceInfo();
    // A player who has not finished has no rank, which is written as -1. Otherwise the last
    // successful place still counts: with a limit of 3, third succeeds and fourth does not.
    if (!player || !player->finished())
        return SetResult(false, -1);
    SetResult(player->position <= MaxSuccessPosition(), player->position, "#ui_race_lost_place");
}

// Against the clock

void TimeLimitedRace::OnStart()
{
    BaseRace::OnStart();
    m_limits = std::make_unique<TimeLimits>(manager());
    SoloRaceTimeSetup& time = stage().raceTimeSetup;
    // Minus infinity sets no lower bound on the extra time, as is right for a gold time that was
    // not calculated.
    float least = -std::numeric_limits<float>::infinity();
    if (IsSupportAutoCalcTime())
    {
        time.goldTime = GetAutoCalcTime();
        const float needed = float(time.goldTime) / GlobalParams::instance().timeParams.autoCalcGoldTimeFactor;
        // Dividing by the factor gives back roughly the driving time. With a factor of 1.25, a
        // gold time of 100 and a delta of -30, 80 seconds are needed and 70 given, so the extra
        // time must be at least 10.
        least = std::ceil(needed) - float(time.goldTime + time.deltaTime);     // or a one-make race could not be won
    }
    time.SetExtraTime(GetStageExtraTime(stage(), RaceGameCtx::playerCarId(), RaceContextData::lastRaceType, least));
    SetTimeLimit(float(time.GetTime()), false);
}

// What the player's car needs from here on the racing line, and a little more
int TimeLimitedRace::GetAutoCalcTime() const
{
    const RaceGameCtx& context = *RaceGameCtx::instance;
    const Car& car = *manager().cars.playerCar->baseCar->car;
    const std::optional<float> seconds = context.speedMapCalculator.GetDistanceTravelTime(
        car, context.speedMapCalculator.GetSpeedMap(car), manager().cars.GetPlayerDistance(), context.finishDistance);
    // Without a travel time the stage's own gold time stays, and OnStart merely writes it back.
    if (!seconds)
        return stage().raceTimeSetup.goldTime;
    return int(std::ceil(*seconds * GlobalParams::instance().timeParams.autoCalcGoldTimeFactor));
}

void TimeLimitedRace::SetTimeLimit(float seconds, bool force)
{
    // Unforced, the limit counts from the start of the race: 90 seconds set at race time 20 leave
    // 70, and never less than 0. Forced, it counts from now. OnStart must have made m_limits
    // before this.
    m_timeLimit = force ? seconds : std::max(seconds - manager().raceTime(), 0.0f);
    m_limits->Init(m_timeLimit, endRaceDelay());
}

void TimeTrial::OnEnd()
{
    BaseRace::OnEnd();
    const RacerCarRaceInfo* player = manager().GetPlayerCarRaceInfo();
    // The rank comes from the finish time and not from the place on the road. A failed or
    // unfinished run gets -1, which has to be ruled out by itself below, since it is also less
    // than the limit.
    const bool hasResult = player && player->finished() && !player->failed;
    const int rank = hasResult ? GetFinishRankForTime(stage(), player->finishTime) : -1;
    SetResult(rank != -1 && rank <= MaxSuccessPosition(), rank, "#ui_race_lost_time");
}
