/*
 * Runs races that are won by taking out the rivals, not by reaching the line. Each rival gets
 * health and a watch on its resets while it is prepared, and can be damaged from OnStart on.
 * Rivals leave through EndRaceForRivalCar, which ends the player's race once he alone is active; a
 * car at the checkpoint ends it as well. OnEnd then judges only whether all rivals are destroyed.
 * PoliceRace adds sound on top and needs the settings that the base class loads.
 */
#include "race/modes/PursuitRaces.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarResetToTrack.h"
#include "driving/CollisionResponses.h"
#include "driving/PlayerCar.h"
#include "economy/boosters/BoostersManager.h"
#include "engine/Log.h"
#include "engine/sound/Sound.h"
#include "foundation/ObjectExtensions.h"

bool EliminationRace::OnInit()
{
    // The settings and scales come before BaseRace::OnInit, since the rivals exist when it returns
    // and PrepareRival has already used them.
    m_settings = PoliceModeSettings::Load();
    if (const BoosterMetaVask* booster = BoostersManager::GetActiveBoosterIfAny(BoosterType::IncreasedDamageToRivals))
        m_damageScale = booster->value;
    if (const BoosterMetaVask* booster = BoostersManager::GetActiveBoosterIfAny(BoosterType::SlowDownRivals))
        m_slowDownScale = booster->value;
    if (!BaseRace::OnInit())
        return false;
    if (manager().cars.rivals.empty())
        LogError(fmt::format("Stage {} has no rivals to stop, so it is won at once: give it policeMode.rivalData", stageId()));
    PlayerCar& player = *manager().cars.playerCar;
    DisableRespawnAfterUpsideDown(*player.racerCar);
    if (CarCollideEffects* effects = player.Get<CarCollideEffects>())
        effects->SetGainFactor<RivalCar>(GlobalParams::instance().policeModeParams.effectsGainFactor);
    return true;
}

std::vector<StartPosition> EliminationRace::GetRivalsStartPositions() const
{
    return grid().GenerateRivalStartPositionForPolice(stage().policeMode.rivalData);
}

void EliminationRace::PrepareRival(RivalCar& rival)
{
    BaseRace::PrepareRival(rival);
    const std::vector<PoliceModeRivalData>& rows = stage().policeMode.rivalData;
    // Rivals take the rows in turn, and those beyond the last row share it: with two rows, three
    // rivals get rows 0, 1 and 1. The empty case must be split off, as size() - 1 would wrap
    // around there.
    const PoliceModeRivalData& row = rows.empty() ? PoliceModeRivalData::Default : rows[std::min(m_rivalsCounter++, rows.size() - 1)];
    DisableRespawnAfterUpsideDown(*rival.racerCar);
    rival.SetRubberBandingActive(GlobalParams::instance().rubberBandingParams.availableInPoliceMode);
    CarHealth& health = GetOrAddComponent<CarHealth>(rival.object());
    health.Set(*rival.baseCar, row.health, m_damageScale);
    // No hit counts until OnStart sets the real damage type.
    health.damageType = DamageType::None;
    health.destroyAudioClips = GetDestroyAudioClips();
    WatchRivalHealth(health);
}

// All drive already while the lights count down. Who was wrecked then would race on without any health: nobody could stop him.
void EliminationRace::OnStart()
{
    BaseRace::OnStart();
    for (const Ref<RivalCar>& rival : manager().cars.rivals)
        rival->Get<CarHealth>()->damageType = rivalsDamageType();
}

bool EliminationRace::HasSteered() const
{
    // The value is infinite until he has steered for the first time.
    return std::isfinite(GetHandsRest());
}

// His car runs into the nearest of them by itself. That costs health, but he has to take the wheel to stop somebody.
void EliminationRace::OnFixedUpdate(float)
{
    for (const Ref<RivalCar>& rival : manager().cars.rivals)
        if (CarHealth* health = rival->Get<CarHealth>())
            health->leastHealth = HasSteered() ? 0 : health->maxHealth() / 2;
}

std::vector<std::shared_ptr<const SoundClip>> EliminationRace::GetDestroyAudioClips() const
{
    std::vector<std::shared_ptr<const SoundClip>> clips;
    if (m_settings)
        for (const std::string& clip : m_settings->policeRivalDetentionClips)
            clips.push_back(LoadResource<SoundClip>(clip));
    return clips;
}

// Who lies on his roof is out, and whom the player has rammed until he is stuck. Who gets stuck by himself is put back on the road,
// or a player who stands still would win. The player, who may have missed a bend, gets back from far beside the road.
void EliminationRace::DisableRespawnAfterUpsideDown(RacerCar& racer)
{
    using Reason = CarResetToTrack::ResetType;
    CarResetToTrack* reset = racer.Get<CarResetToTrack>();
    if (!reset)
        return;
    // The player may stand or roll back as long as he likes; other resets still work for him. A
    // rival is not put back automatically at all, so the callback below decides.
    if (RaceGameCtx::IsPlayerCar(racer))
        reset->AddResetIgnoreTypes({Reason::Stand, Reason::BackwardMove});
    else
        reset->AddResetIgnoreTypes({Reason::All});
    m_resets += reset->ResetEvent.Subscribe([this, car = &racer](Reason reason)
    {
        // A car that is already out may still report resets, and must not be ended a second time.
        if (RaceGameCtx::IsCarFinished(*car))
            return;
        if (RaceGameCtx::IsPlayerCar(*car) && reason == Reason::UpsideDown)
        {
            // The reason is given before the race ends, as in OnCheckpointCarReached.
            TellWhyLost("#ui_race_lost_roof");
            EndRaceForPlayer();
        }
        else if (!RaceGameCtx::IsPlayerCar(*car) && (reason == Reason::Stand || reason == Reason::UpsideDown))
        {
            CarResetToTrack& ownReset = *car->Get<CarResetToTrack>();
            // The car itself is asked, not only the reason, so one that lies on its roof is out
            // even if it was reported as standing. One that merely stands is out only after a
            // recent ramming by a player who has steered; otherwise it is put back.
            if (ownReset.IsUpsideDown() || (HasSteered() && car->Get<CarHealth>()->IsJustRammed()))
                EndRaceForRivalCar(*car);
            else
                ownReset.DoReset();
        }
    });
}

// Several paths lead here, sometimes one after another for the same event, so a race that has
// ended is left alone.
void EliminationRace::EndRaceForPlayer()
{
    if (!manager().raceEnded())
        EndRaceForOneCar(*manager().cars.playerCar->racerCar);
}

void EliminationRace::EndRaceForRivalCar(RacerCar& racer)
{
    BaseRace::EndRaceForRivalCar(racer);
    // The base class has to take the rival out first. With three rivals, four racers are active at
    // the start, and the count reaches 1, the player, with the third.
    if (manager().activeRacersCount() == 1)
        EndRaceForPlayer();
}

// Whoever gets here first, the player included, costs him the race while a rival is left. A
// rival's arrival ends only that rival's race, so the player's is ended separately.
void EliminationRace::OnCheckpointCarReached(RacerCar& car)
{
    TellWhyLost(RaceGameCtx::IsPlayerCar(car) ? "#ui_race_lost_ahead" : "#ui_race_lost_escaped");
    EndRaceForOneCar(car);
    EndRaceForPlayer();
}

void EliminationRace::OnEnd()
{
    BaseRace::OnEnd();
    const bool success = IsAllRivalsDestroyed();
    // There are no places in between: 1 for a win, -1 for a loss. Only a loss marks the player's
    // standing as failed.
    SetResult(success, success ? 1 : -1);
    if (RacerCarRaceInfo* player = manager().GetPlayerCarRaceInfo(); player && !success)
        player->failed = true;
}

// Police

bool PoliceRace::OnInit()
{
    if (!EliminationRace::OnInit())
        return false;
    // Without settings there is no audio object, and OnUpdate does nothing.
    if (m_settings)
        m_policeModeAudio.emplace(*manager().cars.playerCar, m_settings);
    return true;
}

void PoliceRace::OnUpdate(float delta)
{
    if (m_policeModeAudio && m_rareUpdate.IsReady(delta))
        m_policeModeAudio->UpdateState(manager().cars, m_rareUpdate.period());
}

void PoliceRace::OnEnd()
{
    EliminationRace::OnEnd();
    // From here on OnUpdate finds no audio and leaves it silent.
    m_policeModeAudio.reset();
}

std::shared_ptr<const SoundClip> PoliceRace::GetEndRaceForRivalCarAudioClip() const
{
    return m_settings ? LoadResource<SoundClip>(m_settings->policeRivalArrestClip) : BaseRace::GetEndRaceForRivalCarAudioClip();
}
