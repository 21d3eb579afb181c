/*
 * Listens to the events of a race and keeps the raw counts from which its rewards are later
 * reckoned. Only the start signal is subscribed to at first; it creates the summary and the other
 * subscriptions, which fall away together when the race ends. The counts stay in `stat` after
 * that.
 */
#include "race/RaceScores.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCar.h"
#include "driving/nitro/TrickDetector.h"
#include "economy/boosters/BoostersManager.h"
#include "race/Race.h"
#include "race/RaceEvents.h"

void RaceScores::OnStart()
{
    m_raceStarted = GlobalEventSystem<RaceStartedEvent>::Subscribe([this](auto&) { Begin(); });
}

void RaceScores::Begin()
{
    // A second start signal is ignored, so the first summary and its subscriptions are kept.
    if (raceSummary)
        return;
    // The member and the static pointer share one object, so later writes here are seen by whoever
    // reads `current`.
    raceSummary = RaceSummary::current = std::make_shared<RaceSummary>();
    raceSummary->stageId = RaceContextData::lastStageId();
    raceSummary->usedBoosters = BoostersManager::HasActiveBoosters();
    // Clearing the set also drops this subscription itself. Tricks, nitro or damage after the end
    // no longer count.
    m_race += GlobalEventSystem<RaceEndedEvent>::Subscribe([this](auto&) { m_race.clear(); });
    m_race += GlobalEventSystem<PlayerCarBurnedNitroEvent>::Subscribe([this](auto& event) { stat.usedNitroPoints += event.burnedNitro; });
    m_race += GlobalEventSystem<PlayerCarDamagedEvent>::Subscribe([this](auto&) { stat.carWasDamaged = true; });
    m_race += GlobalEventSystem<PlayerCarTrickCompletedEvent>::Subscribe([this](auto& event) { CountTrick(*event.info); });
    m_race += GlobalEventSystem<PlayerCarDriftTrickEvent>::Subscribe([this](auto& event) { stat.driftSeconds += event.data->currentFrameDriftTime; });
}

void RaceScores::CountTrick(const TrickInfo& trick)
{
    if (trick.type != TrickType::SideClose)
        return;
    // One entry for each comboCount: tricks with counts 1, 2, 1 leave two entries, 1 done twice
    // and 2 done once.
    auto found = std::ranges::find(stat.comboRewardStat, trick.comboCount, &OvertakeComboReward::comboMultiplier);
    if (found == stat.comboRewardStat.end())
        found = stat.comboRewardStat.insert(found, {.comboMultiplier = trick.comboCount});
    ++found->tricksCount;
}

void RaceScores::Update(float)
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    if (raceSummary && player)
        raceSummary->maxSpeedKph = std::max(raceSummary->maxSpeedKph, player->baseCar->curSpeedKPH());
}
