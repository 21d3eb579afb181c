/*
 * Runs a race from checkpoint to checkpoint in which each one reached sets the time for the next,
 * and records the run as a possible new ghost. Init finds the course, starts the recorder and
 * loads the best ghost; from then on the fixed step feeds both recorder and playback. The number
 * of the last checkpoint is the shared thread: it picks the time limit, measures the way ahead and
 * decides whether the run was a win. Saving is put off until shortly after the end, and Cleanup
 * catches up on it if the race is torn down sooner.
 */
#include "race/modes/FreeRace.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/Service.h"
#include "data/tuning/GlobalParams.h"
#include "driving/Driving.h"
#include "economy/money/MoneyManager.h"
#include "engine/Log.h"
#include "persistence/Persistence.h"
#include "race/RaceEvents.h"
#include "race/RaceScores.h"

FreeRace* FreeRace::instance()
{
    const RaceManager* manager = RaceGameCtx::instance ? RaceGameCtx::instance->raceManager.get() : nullptr;
    return manager ? dynamic_cast<FreeRace*>(manager->currentRace()) : nullptr;
}

// Its course

bool FreeRace::OnInit()
{
    // Looked up before the base class's OnInit, because that one calls CreateCheckPoints and
    // OnSpawnPlayer, which both read it unchecked.
    m_freeRaceInfo = FreeRaceManager::GetFreeRaceInfo(stage().order);
    if (!m_freeRaceInfo)
        LogError(fmt::format("Stage {} has no checkpoints: give it a row in FreeRaceMetaVask.json", stageId()));
    return m_freeRaceInfo && TimeLimitedRace::OnInit();
}

std::vector<StartPosition> FreeRace::GetRivalsStartPositions() const
{
    return grid().GenerateRivalsStartPositions(int(stage().rivalsData.size()));
}

std::vector<CheckPointInfo> FreeRace::CreateCheckPoints() const
{
    return m_freeRaceInfo->GetCheckPoints();
}

void FreeRace::BeforeRaceInit()
{
    // The ghost car was made in OnSpawnPlayer, during Init. There is none on a first run or when
    // ghosts are hidden.
    if (const BaseCar* ghost = ghostCar())
        GlobalEventSystem<RadarWantedEvent>::Raise({ghost->cachedRacerCar.get()});
}

void FreeRace::OnStart()
{
    TimeLimitedRace::OnStart();
    SetTimeLimit(checkPoints.front().timeLimit, true);
}

void FreeRace::OnUpdate(float delta)
{
    TimeLimitedRace::OnUpdate(delta);
    TimeChangedEvent.Raise(GetPlayerTime(), timeLimit());
}

void FreeRace::OnCheckpointCarReached(RacerCar& car)
{
    const bool isPlayer = RaceGameCtx::IsPlayerCar(car);
    // Adds 1 for the player and 0 for a rival. It has to come before the return at the finish, or
    // the last checkpoint would be missing and OnEnd could not see a win.
    m_lastCheckPointNumber += isPlayer;
    if (RaceGameCtx::GetRaceInfo(car)->finished())
        return EndRaceForOneCar(car);
    if (!isPlayer)
        return;
    // Numbers count from 1 and the list from 0, so the number of the checkpoint just reached is
    // the index of the next one. After the first, checkPoints[1] is the second. At the finish the
    // index would be past the end, but the return above has already left.
    SetTimeLimit(checkPoints[size_t(m_lastCheckPointNumber)].timeLimit, true);
    CheckPointReachedEvent.Raise(m_lastCheckPointNumber, m_freeRaceInfo->IsCheckpointRewarded(m_lastCheckPointNumber));
}

float FreeRace::GetDistanceToNextCheckpoint() const
{
    if (m_lastCheckPointNumber >= totalCheckPointsCount())
        return 0;
    // The gate's share of the course, less what is driven. At ratio 0.5 of 4000 m, a player at
    // 1500 m has 500 m to go.
    return checkPoints[size_t(m_lastCheckPointNumber)].distanceRatio * manager().finishDistance() - manager().cars.GetPlayerDistance();
}

void FreeRace::OnEnd()
{
    constexpr float runOut = 1;                        // seconds that are recorded behind the end
    BaseRace::OnEnd();
    // Every checkpoint has to be reached, the finish included.
    const bool isWin = m_lastCheckPointNumber == totalCheckPointsCount();
    SetResult(isWin, isWin ? 1 : -1, isTimeOver() ? "#ui_race_lost_time" : "#ui_race_popup_stopped");
    if (RaceSummary* summary = CurrentSummary())
    {
        summary->checkpointsReachedCount = m_lastCheckPointNumber;
        summary->distance = manager().cars.GetPlayerDistance();
    }
    // SaveGhost is only scheduled here. OnFixedUpdate still runs after the end, keeps recording
    // and saves when this time has come.
    if (m_ghostRecorder.isRecording())
        m_endRecordTime = manager().raceTime() + runOut;
    FreeRaceManager::OnFreeRaceEnd(m_freeRaceInfo->stringId(), m_buyTimeAttempts, isWin);
}

void FreeRace::Cleanup()
{
    // A save that is still due happens now, while the manager it reads from is still there.
    if (m_endRecordTime)
        SaveGhost();
    if (m_saving && !m_saving.Result())
        LogError("[Free Race Ghost] The run could not be saved: is there room in the game's data folder?");
    m_ghostPlayback.reset();
    TimeLimitedRace::Cleanup();
}

// When the time is over

float FreeRace::endRaceDelay() const
{
    return GlobalParams::instance().freeRaceParams.endRaceDelay;
}

void FreeRace::PlayerCarControlModify(IControlScheme& scheme, float& steering, float& acceleration, float& brake, float& handbrake,
                                      bool& activateNitro)
{
    // The car brakes by itself, whatever the player does. The values are changed before the base
    // class sees them, so its rule that braking ends the nitro works on the forced brake.
    if (isTimeOver())
    {
        acceleration = 0;
        activateNitro = false;
        brake = GlobalParams::instance().freeRaceParams.brakeWithoutFuel;
        scheme.DeactivateNitro();
    }
    TimeLimitedRace::PlayerCarControlModify(scheme, steering, acceleration, brake, handbrake, activateNitro);
}

std::optional<int> FreeRace::GetPriceForNextBuyTime() const
{
    // Prices run 2, 4, 8 and so on. The thirtieth, 2 << 29, is 1,073,741,824; one more doubling
    // would not fit into an int.
    return m_buyTimeAttempts < 30 ? std::optional(2 << m_buyTimeAttempts) : std::nullopt;
}

int FreeRace::GetSecondsToAddForGold()
{
    return GlobalParams::instance().freeRaceParams.secondsForBuying;
}

BuyTimeRefusal FreeRace::CheckBuySeconds() const
{
    if (!RaceGameCtx::instance->isPlaying)
        return BuyTimeRefusal::RaceIsOver;
    const std::optional<int> price = GetPriceForNextBuyTime();
    // Having no price any more is reported like an empty wallet.
    return price && MoneyManager::main().IsEnoughHard(*price) ? BuyTimeRefusal::None : BuyTimeRefusal::NotEnoughHard;
}

BuyTimeRefusal FreeRace::AddBuyedSeconds()
{
    if (const BuyTimeRefusal refusal = CheckBuySeconds(); refusal != BuyTimeRefusal::None)
        return refusal;
    // The price depends on the number of attempts, so it is charged before the attempt is counted;
    // the other way round the player would pay double.
    MoneyManager::main().SubHard(*GetPriceForNextBuyTime());
    Service<SaveDataProxy>().WriteSoon();
    ++m_buyTimeAttempts;
    SetTimeLimit(float(GetSecondsToAddForGold()), true);
    return BuyTimeRefusal::None;
}

// Its ghost

static std::shared_ptr<const GhostData> LoadBestGhost(int order)
{
    // Ghosts up to and including this version are refused. Any refusal returns null, and SaveGhost
    // then takes the next run as the best, however short it is.
    constexpr int lastUselessVersion = 1'059'002;
    if (!GhostData::HasGhostDataFile(order, RaceType::FreeRace))
        return nullptr;
    std::optional<GhostData> ghost = GhostData::LoadFromFile(order, RaceType::FreeRace);
    if (!ghost)
        LogInfo("[Free Race Ghost] Can't Load Best! ");
    else if (!GhostUtils::IsOfThisRoad(*ghost))
        LogError("[Free Race Ghost] Invalid levelSeed! ");
    else if (!GhostUtils::KeepsToRoad(*ghost))
        LogInfo("[Free Race Ghost] Another road lies here by now");
    else if (ghost->gameVersion <= lastUselessVersion)
        LogWarning("[Free Race Ghost] skiped old version 1.59.2");
    else
        return std::make_shared<GhostData>(std::move(*ghost));
    return nullptr;
}

void FreeRace::OnSpawnPlayer()
{
    if (!RaceContextData::freeRaceInfo())              // a race from the command line leaves the player's ghosts alone
        return;
    if (GlobalParams::instance().freeRaceParams.ghostRecordingEnabled)
    {
        m_ghostRecorder.SetRecordSource(*manager().cars.playerCar);
        m_ghostRecorder.Record();
    }
    // Loaded even when the ghost is not shown, because SaveGhost measures the new run against it.
    m_ghostData = LoadBestGhost(m_freeRaceInfo->order());
    if (m_ghostData && FreeRaceManager::showGhost())
        m_ghostPlayback.emplace(m_ghostData, "");
}

void FreeRace::OnFixedUpdate(float raceTime)
{
    if (m_endRecordTime && raceTime >= *m_endRecordTime)
        SaveGhost();
    // Recorder and playback get the same race time and the same floating offset in a step, which
    // keeps both in one frame of reference when the world's origin is shifted.
    m_ghostRecorder.RecordStep(raceTime, FloatingOrigin::floatingOffset());
    if (m_ghostPlayback)
        m_ghostPlayback->UpdateState(raceTime, FloatingOrigin::floatingOffset());
}

// Who got farther is better; of two who reached the finish, the faster one, however far each rolled on behind it.
void FreeRace::SaveGhost()
{
    // Emptied first, so that neither the next fixed step nor Cleanup saves the run a second time.
    m_endRecordTime.reset();
    m_ghostRecorder.Stop();
    const RacerCarRaceInfo* player = manager().GetPlayerCarRaceInfo();
    const std::shared_ptr<GhostData> run = m_ghostRecorder.GetRecordedData();
    if (!player || !run->HasPlaybackData())
        return;
    const bool isWin = m_lastCheckPointNumber == totalCheckPointsCount();
    const float finish = manager().finishDistance();
    // Finished runs all get exactly the finish distance, and the others stay at least 1 m short of
    // it. On a course of 4000 m, a car that stopped at 3999.6 is stored as 3999 and cannot pass
    // for a finisher. Two finishers tie at 4000, so the time decides.
    run->UpdateTimeDistance(isWin ? finish : std::min(player->distanceFromStart(), finish - 1), manager().GetRacerTime(*player));
    // The job holds the run and a copy of the order, and so needs nothing of this race while it
    // writes.
    if (!m_ghostData || run->distance > m_ghostData->distance || (isWin && run->raceTime < m_ghostData->raceTime))
        m_saving = RunJob([run, order = m_freeRaceInfo->order()] { return run->SaveToFile(order, RaceType::FreeRace); });
}
