/*
 * Records facts about the player and answers questions about them. Methods that raise an event
 * store the fact first, so a listener that reads the records finds the new value. The mode of the
 * stage and the last result and time live in the Statistics service for this session only, while
 * the counts go into the two saved records. The names of stage and car are looked up when asked
 * for, from the race context and the car data.
 */
#include "services/Statistics.h"
#include "carmodel/CarModelEvents.h"
#include "core/GameSpace.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "economy/Economy.h"
#include "economy/EconomyEvents.h"
#include "engine/Time.h"
#include "foundation/Lists.h"
#include "guidance/GuidanceEvents.h"
#include "persistence/Persistence.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include "store/StoreEvents.h"
#include <ctime>

StatisticsSaveData& Statistics::saves()
{
    return Record<StatisticsSaveData>();
}

StageStatisticsSaveData& Statistics::stageSaves()
{
    return Record<StageStatisticsSaveData>();
}

// Races

void Statistics::SetCurrentStageMode(std::string_view trackScene)
{
    Service<Statistics>().m_currentStageMode = trackScene;
}

void Statistics::CommitRaceResult(int stageId, StageResultType result, float raceTime)
{
    Statistics& self = Service<Statistics>();
    // Set before the event at the end, whose listeners may ask for lastRaceResult and
    // lastRaceTime.
    self.m_lastRaceResult = result;
    self.m_lastRaceTime = raceTime;
    // A race that was left counts as a left try but not as a finished race; a win and a loss both
    // count as finished.
    if (result == StageResultType::Left)
        stageSaves().AddOneLeftTry(stageId);
    else
        IncreaseNumberOfRacesFinished();
    if (result == StageResultType::Lose)
        stageSaves().AddOneFailedTry(stageId);
    // The new number of wins comes back, so 1 means the first win on this stage. A second win
    // gives 2: it adds to the races won but not to the completed stages.
    if (result == StageResultType::Win)
        saves().AddOneSuccessfulStage(stageSaves().AddOneSuccessfulTry(stageId) == 1);
    GlobalEventSystem<StageCompletedEvent>::Raise({stageId, result});
}

float Statistics::GetStageWinLossRatio(int stageId)
{
    const int wins = GetNumberOfStageSuccessfulTries(stageId), losses = GetNumberOfStageFailedTries(stageId);
    // Kept apart, as there is nothing to divide by. 3 wins and 2 losses give 1.5 below.
    // Comparisons by < or > with the NaN of a stage without either are false, so a caller's
    // threshold does not hold in either direction.
    if (losses < 1)
        return wins > 0 ? std::numeric_limits<float>::max() : std::numeric_limits<float>::quiet_NaN();
    return float(wins) / float(losses);
}

std::string Statistics::currentStageName()
{
    // Null before the first race, which gives an empty name. The third stage of chain 2 is "Stage
    // 2-3".
    const StageMetaVask* stage = RaceContextData::lastStage;
    return stage ? fmt::format("Stage {}-{}", stage->raceChainId, stage->order) : "";
}

int Statistics::currentRaceChainId() { return RaceContextData::lastStage ? RaceContextData::lastStage->raceChainId : -1; }
std::string Statistics::currentStageTypeAsString() { return ToString(RaceContextData::lastStageType()); }
std::string Statistics::currentRaceTypeAsString() { return ToString(RaceContextData::lastRaceType); }
const std::string& Statistics::currentStageMode() { return Service<Statistics>().m_currentStageMode; }
StageResultType Statistics::lastRaceResult() { return Service<Statistics>().m_lastRaceResult; }
float Statistics::lastRaceTime() { return Service<Statistics>().m_lastRaceTime; }

// Cars

void Statistics::SetUpgradeInstalled(int carId, UpgradeName upgradeName, int upgradeLevel)
{
    if (GameSpace::IsCurrent(GameSpaceType::Main))     // the next load would build an event's part into the player's own car
        saves().SetUpgradeInstalled(carId, upgradeName, upgradeLevel);
    // Raised in every game space, though the record is only kept in the main one.
    GlobalEventSystem<UpgradeInstalledEvent>::Raise({carId, upgradeName, upgradeLevel});
}

void Statistics::SetCustomizationColor(int carId, const std::string& color)
{
    saves().SetCustomizationCarColor(carId, color);
    GlobalEventSystem<CustomizationCarColorChangedEvent>::Raise({carId, color});
}

std::string Statistics::currentCarName()
{
    return GetCarNameByID(Economy::lastSelectedCarId());
}

std::string Statistics::GetCarNameByID(int id)
{
    const PlayerCarMetaVask* car = BaseModel::GetById<PlayerCarMetaVask>(id);
    return car ? car->name : "";
}

// Lessons

void Statistics::AddTutorialStarted(const std::string& id)
{
    // The record keeps an id once, but the event goes out on each call, repeated ones too.
    saves().AddTutorialStarted(id);
    GlobalEventSystem<TutorialStartEvent>::Raise({id});
}

void Statistics::AddTutorialFinished(const std::string& id)
{
    saves().AddTutorialFinished(id);
    GlobalEventSystem<TutorialFinishEvent>::Raise({id});
}

void Statistics::SetTutorialIntroStageResult(IntroStageResult result)
{
    saves().SetTutorialIntroStageResult(result);
    GlobalEventSystem<IntroStageResultEvent>::Raise({result});
}

void Statistics::SetTutorialsSkipped(TutorialsSkipType when)
{
    saves().SetTutorialsSkipped(when);
    GlobalEventSystem<SkipTutorialsEvent>::Raise({when});
}

// The shop

void Statistics::AddOneRequestedPurchase(const StoreItemMetaVask& storeItem, ShopEnteredReasonType reason)
{
    saves().AddOneRequestedPurchase(storeItem);
    // The event points to the caller's item, so a listener must not keep the pointer.
    GlobalEventSystem<PurchaseRequestedEvent>::Raise({{&storeItem, reason}});
}

int Statistics::GetNumberOfPurchase(NumberOfPurchasesType type, const std::string& storeItemId)
{
    // A reference to one of the saved maps, not a copy. An item that was never counted gives 0,
    // and asking for it adds no entry.
    const auto& counts = type == NumberOfPurchasesType::Request   ? saves().purchasesRequested
                         : type == NumberOfPurchasesType::Success ? saves().purchasesSuccessful
                                                                  : saves().purchasesFailed;
    return counts.contains(storeItemId) ? counts.at(storeItemId) : 0;
}

std::string Statistics::GetBugReportSummary()
{
    // The newest comes first and each number ends with a separator, as in "48211; 903; ".
    return Join("", Map(saves().bugReportIDs, [](int id) { return fmt::format("{}; ", id); }));
}

int Statistics::daysSinceFirstLaunch()
{
    const std::optional<DateTime>& first = saves().firstLauchTime;
    // Spans of 24 hours, not calendar days: 47 hours after the first launch this is 1. Both times
    // are local. Without a recorded first launch it is 0.
    return first ? int((LocalNow().ticks - first->ticks) / (24 * 60 * 60 * DateTime::TicksPerSecond)) : 0;
}

DateTime Statistics::LocalNow()
{
    // localtime_r wants seconds since 1970, while ticks count from an earlier start, so that part
    // is taken off first.
    const std::time_t now = (Time::UtcTicks() - DateTime::From(1970, 1, 1).ticks) / DateTime::TicksPerSecond;
    std::tm local{};
    localtime_r(&now, &local);
    // tm_gmtoff is the offset from UTC in seconds, summer time included: two hours east it is
    // 7200. The result is wall clock time in ticks and must not be mixed with UtcTicks.
    return {Time::UtcTicks() + local.tm_gmtoff * DateTime::TicksPerSecond};
}
