/*
 * Sets the player on a random slot of the grid and lets recorded runs of the opponents drive
 * beside him while his own run is recorded. Fixed steps record him and move the ghosts, and a
 * slower update refreshes the standings from the track. At the finish the times replace those
 * standings, while the recording goes on for a moment. HandOverIfDue then passes the run to
 * MultiplayerBattle, at the latest from Cleanup, and empties the due time so that this happens
 * once.
 */
#include "race/modes/MultiplayerRace.h"
#include "carmodel/GhostAppearance.h"
#include "data/tuning/GlobalParams.h"
#include "driving/Driving.h"
#include "engine/Log.h"
#include "race/RaceEvents.h"
#include "track/Track.h"

MultiplayerRace* MultiplayerRace::instance()
{
    // Without a race context, a manager or a current race the answer is null too, for dynamic_cast
    // passes a null pointer through.
    const RaceManager* manager = RaceGameCtx::instance ? RaceGameCtx::instance->raceManager.get() : nullptr;
    return manager ? dynamic_cast<MultiplayerRace*>(manager->currentRace()) : nullptr;
}

// The grid

bool MultiplayerRace::OnInit()
{
    const int lanes = BaseTrackExtensions::GetLanesCount(*RaceGameCtx::instance->track, true);
    m_startPositions = grid().GenerateMPStartPosition(MultiplayerBattle::gridSize(), lanes);
    // GetPlayerStartPosition indexes the grid with this, so both are set before the base class
    // goes on with its own OnInit.
    m_playerStartPositionIndex = size_t(RandomSequence().Next(int(m_startPositions.size())));
    return TimeLimitedRace::OnInit();
}

void MultiplayerRace::OnSpawnPlayer()
{
    m_ghostRecorder.SetRecordSource(*manager().cars.playerCar);
    m_ghostRecorder.Record();

    m_playerRaceInfos = MultiplayerBattle::GetRacers();
    player().StartRace(*manager().cars.playerCar->racerCar);
    for (const std::shared_ptr<MpRacerInfo>& racer : m_playerRaceInfos)
    {
        // The ranking holds plain pointers; m_playerRaceInfos owns the racers and must outlive
        // their use here.
        m_ranking.push_back(racer.get());
        // Opponents without a ghost take the top places in turn. With two of them they hold 1 and
        // 2, and UpdatePlayers shows the first car on the road as third.
        if (racer.get() != &player() && !SpawnMpGhost(*racer))
            racer->SetRacePosition(++m_deactivePlayerGhostsCount);
    }
    PlaceGhostsOnGrid();
}

bool MultiplayerRace::SpawnMpGhost(MpRacerInfo& opponent)
{
    const GhostData* run = opponent.ghostData.get();
    // The order matters: a playback is made only from a run that exists and has passed both road
    // checks, and it counts only if it came with a car.
    if (!run || !GhostUtils::IsOfThisRoad(*run) || !GhostUtils::KeepsToRoad(*run) ||
        !m_ghostPlaybacks.emplace_back(opponent.ghostData, opponent.name).baseCar())
    {
        LogError(fmt::format("[MP] Cannot spawn ghost for racer: {:.64}", opponent.name));
        // Drops the playback that was just added without a car. If the run was refused earlier,
        // none was added and nothing is removed.
        m_ghostPlaybacks.remove_if([](const GhostPlayback& playback) { return !playback.baseCar(); });
        opponent.ghostData = nullptr;
        return false;
    }
    BaseCar& car = *m_ghostPlaybacks.back().baseCar();
    const auto& general = GlobalParams::instance().general;
    GhostTransparency& fading = *car.Get<GhostTransparency>();
    fading.farFadeDist = general.ghostTransparencyFarFadeDist;
    fading.nearFadeDist = general.ghostTransparencyNearFadeDist;
    fading.minAlpha = general.ghostTransparencyMinAlpha;
    // UpdatePlayers asks the manager for the standing of this car, so the manager has to know it.
    manager().AddRacer(*car.cachedRacerCar);
    opponent.StartRace(*car.cachedRacerCar);
    return true;
}

// Each was recorded from a slot of its own race, which may be the player's in this one.
void MultiplayerRace::PlaceGhostsOnGrid()
{
    constexpr float slidesOntoItsLine = 10;            // seconds
    size_t slot = 0;
    for (GhostPlayback& ghost : m_ghostPlaybacks)
    {
        // Steps over the player's slot by adding one when it is reached. If he stands in slot 1,
        // the ghosts get 0, 2 and 3.
        slot += slot == m_playerStartPositionIndex;
        const Vector3 place = m_startPositions.at(slot++).position;
        ghost.baseCar()->transform().SetPosition(place);
        // The slot is relative to the floating origin, the recording is not, so the origin's
        // offset is added before the two are compared. A run recorded 3 metres to the right of its
        // slot starts with an offset of 3 metres to the left.
        ghost.AddStartOffset(place + FloatingOrigin::floatingOffset() - ghost.ghostData->GetInitialPosition(), slidesOntoItsLine);
    }
}

void MultiplayerRace::BeforeRaceInit()
{
    for (const GhostPlayback& ghost : m_ghostPlaybacks)
        GlobalEventSystem<RadarWantedEvent>::Raise({ghost.baseCar()->cachedRacerCar.get()});
}

// Its course

void MultiplayerRace::OnUpdate(float delta)
{
    TimeLimitedRace::OnUpdate(delta);
    TimeChangedEvent.Raise(playerTime(), timeLimit());
    // After the end the order comes from the times in OnEnd, and standings from the track must not
    // overwrite it.
    if (m_rareUpdate.IsReady(delta) && !manager().raceEnded())
        UpdatePlayers();
}

void MultiplayerRace::UpdatePlayers()
{
    // An opponent without a car or standing is skipped and keeps the place he got at the spawn.
    // Only the player's running time is passed on; for the others it stays empty.
    for (const std::shared_ptr<MpRacerInfo>& racer : m_playerRaceInfos)
        if (const RacerCarRaceInfo* standing = racer->racerCar ? manager().GetRaceInfo(*racer->racerCar) : nullptr)
            racer->SetCurrentRaceInfo(standing->position + m_deactivePlayerGhostsCount,
                                      racer.get() == &player() ? std::optional(manager().GetRacerTime(*standing)) : std::nullopt);
    // Racers with equal places keep their previous order, so the list does not jump between
    // updates.
    std::ranges::stable_sort(m_ranking, {}, &MpRacerInfo::racePosition);
    PlayersStateUpdatedEvent.Raise(m_ranking);
}

void MultiplayerRace::OnFixedUpdate(float raceTime)
{
    // HandOverIfDue does not look at the clock, so the time is checked here. A finish at 92
    // seconds makes the run due at 93.
    if (m_endRecordTime && raceTime >= *m_endRecordTime)
        HandOverIfDue();
    m_ghostRecorder.RecordStep(raceTime, FloatingOrigin::floatingOffset());
    for (GhostPlayback& ghost : m_ghostPlaybacks)
        ghost.UpdateState(raceTime, FloatingOrigin::floatingOffset());
}

// Its end. The times decide, as on the server, so an opponent whose ghost did not come still counts.

void MultiplayerRace::OnEnd()
{
    constexpr float runOut = 1;                        // seconds that are recorded behind the finish
    const RacerCarRaceInfo& standing = *manager().GetPlayerCarRaceInfo();
    player().lastTime = manager().GetRacerTime(standing);
    for (const std::shared_ptr<MpRacerInfo>& racer : m_playerRaceInfos)
        racer->EndRace();
    BaseRace::OnEnd();
    // A race left before the line is reported at once with no place and no run. m_endRecordTime
    // stays empty, so a later HandOverIfDue finds nothing to do.
    if (!manager().HasCrossedFinish(standing))
    {
        SetResult(false, -1, "#ui_race_lost_time");    // who leaves is told nothing
        return MultiplayerBattle::FinishAndSaveRace(true, -1, {});
    }
    PlayersStateUpdatedEvent.Raise(m_ranking = MultiplayerBattle::GetRacePlayersSortedByLastTime());
    SetResult(player().racePosition == 1, player().racePosition);
    m_ghostRecorder.GetRecordedData()->UpdateTimeDistance(manager().finishDistance(), player().lastTime);
    m_endRecordTime = manager().raceTime() + runOut;
}

void MultiplayerRace::HandOverIfDue()
{
    // Takes the due time and clears it in one step. Whoever calls second, Cleanup after
    // OnFixedUpdate for example, returns here, and the battle does not get the run twice.
    if (!std::exchange(m_endRecordTime, {}))
        return;
    m_ghostRecorder.Stop();
    const GhostData& run = *m_ghostRecorder.GetRecordedData();
    m_playerGhost = run.HasPlaybackData() ? run.SerializeToBytes(stageId(), RaceType::Multiplayer) : "";
    MultiplayerBattle::FinishAndSaveRace(false, float(run.raceTime), m_playerGhost);
    m_ghostRecorder.ClearRecorderSource();
}

void MultiplayerRace::Cleanup()
{
    // The race may be cleared before the extra second is over; without this call the finished run
    // would be lost.
    HandOverIfDue();
    // The racers are taken out of the manager first, because their cars are reached through the
    // playbacks that are cleared next. A car may be gone by now, hence the check.
    for (const GhostPlayback& ghost : m_ghostPlaybacks)
        if (ghost.baseCar())
            manager().RemoveRacer(*ghost.baseCar()->cachedRacerCar);
    m_ghostPlaybacks.clear();
    TimeLimitedRace::Cleanup();
}
