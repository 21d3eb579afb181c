// What the analytics hear of races and timed events.
#include "campaign/Campaign.h"
#include "data/records/EconomyRecords.h"
#include "foundation/Lists.h"
#include "race/Race.h"
#include "services/Analytics.h"
#include "services/analytics/RezoAnalyticsIDs.h"
#include <fmt/format.h>

// These names are the texts that LastResult sends, so renaming an entry changes the values in the
// reports.
DESCRIBE_ENUM(StageResultType, Win, Lose, Left);

namespace
{
// One text for a whole list of boosters, since a parameter holds a single value. The format ends
// each name with "; ", and "None" is given for a list without entries.
std::string BoosterList(const std::vector<BoosterType>& boosters)
{
    return ToStringFormat(Map(boosters, ToString<BoosterType>), "{0}; ", "None");
}

// The base of the start, end, restart and retry events. Seven facts, the campaign and the easy
// drive state make nine at most, and callers add one more, which is just the ten that LogEvent
// keeps. A further parameter here would push the caller's result or time out of the event.
AnalyticsParameters RaceParameters()
{
    using namespace RezoAnalyticsIDs;
    AnalyticsParameters parameters{racesPlayed, racesFinished, racesWon, daysSinceFirstLaunch, carName, userLevel, raceType};
    if (RaceContextData::lastStage)
        parameters.emplace_back("Campaign", CampaignsIds::GetCurrentCampaignName());
    // Whether the key is sent depends on the optional having a value; "On" or "Off" comes from
    // IsEasyDriveActive and not from that value.
    if (RaceContextData::ShowEasyDrive().has_value())
        parameters.emplace_back("Easy_Drive_State", RaceContextData::IsEasyDriveActive() ? "On" : "Off");
    return parameters;
}

// Goes into a second event, with "_Add" in its name, because the first has no places left. With a
// stage this list has exactly ten entries, so one more would cost the boosters at its end.
AnalyticsParameters RaceExtraParameters(const std::vector<BoosterType>& boosters)
{
    using namespace RezoAnalyticsIDs;
    // Without a stage there is no id to look up tries for, so this return must stay ahead of
    // lastStageId.
    if (!RaceContextData::lastStage)
        return {stagesCompleted, {"Stage_Boosters", BoosterList(boosters)}};
    const int id = RaceContextData::lastStageId();
    return {
        stagesCompleted, stageType, stageName, stageMode, {"Campaign", CampaignsIds::GetCurrentCampaignName()},
        {"Number_Of_Stage_Start", StatisticsTiers::GetNumberOfStageTriesAsTier(id)},
        {"Number_Of_Stage_Result_Success", StatisticsTiers::GetNumberOfStageSuccessfulTriesAsTier(id)},
        {"Number_Of_Stage_Result_Fail", StatisticsTiers::GetNumberOfStageFailedTriesAsTier(id)},
        {"Number_Of_Stage_Result_Left", StatisticsTiers::GetNumberOfStageLeftTriesAsTier(id)},
        {"Stage_Boosters", BoosterList(boosters)},
    };
}

// Eight entries, or nine with a stage, so that OnRaceEnd can still add the result as the tenth.
AnalyticsParameters BoosterParameters()
{
    using namespace RezoAnalyticsIDs;
    const std::string boosters = BoosterList(Economy::activeBoosters());
    AnalyticsParameters parameters{{"Booster_Type", boosters}, userLevel, carName, carsUnlocked, racesPlayed};
    // Ties the boosters to the stage in one value, the stage name, a colon and then the list, so
    // that a report on this single key shows both.
    if (RaceContextData::lastStage)
        parameters.emplace_back("Booster_Type_Stage", fmt::format("{}: {}", Statistics::currentStageName(), boosters));
    return parameters + stageName + stageType + raceType;
}

// The key is the caller's choice: at the end of a race it is "Result", on a retry the same figure
// is that of the try before.
AnalyticsParameter LastResult(const char* key)
{
    return {key, ToString(Statistics::lastRaceResult())};
}

// Puts the campaign in front of the event name, so that each campaign has its own series of
// events.
std::string OfCampaign(const char* eventName)
{
    return fmt::format("{}_{}", CampaignsIds::GetCurrentCampaignName(), eventName);
}

// For the chart of how far players come: the chapter is the key, the stage its value. Special races have no place in it.
void SendUniqueStageEvent(const char* eventName)
{
    // Callers must have made sure that there is a stage, since the pointer is followed without a
    // test. A stage with raceChainId 3 and order 7 sends the key "3" with the value "7".
    const StageMetaVask& stage = *RaceContextData::lastStage;
    if (!RaceContextData::IsLastRaceSpecial())
        RezoAnalytics::LogEvent(OfCampaign(eventName), {{std::to_string(stage.raceChainId), stage.order}});
}

// Asking IsRunning here as well spares the gathering of parameters that LogEvent would drop.
bool IsRaceCounted()                                   // timed events have events of their own
{
    return RezoAnalytics::IsRunning() && !RaceContextData::IsTimedEvent();
}
}

void RezoAnalyticsEventHandler::OnRaceStart()
{
    if (!IsRaceCounted())
        return;
    RezoAnalytics::LogEvent("Stage_Start", RaceParameters());
    RezoAnalytics::LogEvent("Stage_Start_Add", RaceExtraParameters(Economy::activeBoosters()));
    RezoAnalytics::LogEvent("Boosters_Start", BoosterParameters());
    // The number of tries must already include the race that is starting: 1 then means the first
    // try, and a later start of the same stage does not send this event again.
    if (RaceContextData::lastStage && Statistics::GetNumberOfStageTries(RaceContextData::lastStageId()) == 1)
        SendUniqueStageEvent("Stage_Unique_Start");
}

void RezoAnalyticsEventHandler::OnRaceEnd()
{
    using namespace RezoAnalyticsIDs;
    if (!IsRaceCounted())
        return;
    // The result is added last and can be the tenth parameter, the last one that fits.
    RezoAnalytics::LogEvent("Stage_End", RaceParameters() + LastResult("Result"));
    RezoAnalytics::LogEvent("Stage_End_Add", RaceExtraParameters(Economy::activeBoosters()));
    RezoAnalytics::LogEvent("Boosters_End", BoosterParameters() + LastResult("Result"));
    // What follows is about a stage, and SendUniqueStageEvent follows the pointer to it.
    if (!RaceContextData::lastStage)
        return;

    const int id = RaceContextData::lastStageId(), wins = Statistics::GetNumberOfStageSuccessfulTries(id);
    const StageResultType result = Statistics::lastRaceResult();
    // The wins are expected to include the race that has just ended, so a win with a count of 1 is
    // the first.
    const bool isFirstWin = result == StageResultType::Win && wins == 1;
    // Counts the attempts up to and including the first win. Lose, leave, win, win on one stage
    // sends three attempts and a single "Stage_Unique_Won"; once there is a win, later losses are
    // not counted.
    if (isFirstWin || (result != StageResultType::Win && wins == 0))
        SendUniqueStageEvent("Stage_Unique_Attempts");
    if (isFirstWin)
        SendUniqueStageEvent("Stage_Unique_Won");
    // A race that was left is neither won nor lost, so it sends no ratio.
    if (result != StageResultType::Left)
        RezoAnalytics::LogEvent(OfCampaign("Stage_Win_Lose_Ratio"), {
            stageName, chapter, {"Stage_Type", Statistics::currentRaceTypeAsString()}, {"Campaign", CampaignsIds::GetCurrentCampaignName()},
            carName, coinsBefore, {"Value", StatisticsTiers::GetStageWinLossRatioAsTier(id)}});
}

void RezoAnalyticsEventHandler::OnRaceRestart()
{
    if (!RezoAnalytics::IsRunning())
        return;
    // The time is sent as a tier of seconds, in the one place that RaceParameters leaves.
    RezoAnalytics::LogEvent("Stage_Restart", RaceParameters() + AnalyticsParameter("Time_Spent", StatisticsTiers::lastRaceTimeAsTier()));
    // Restart and retry report the selected boosters, while start and end report the active ones.
    RezoAnalytics::LogEvent("Stage_Restart_Add", RaceExtraParameters(Economy::selectedBoosters()));
}

void RezoAnalyticsEventHandler::OnRaceRetry()
{
    if (!RezoAnalytics::IsRunning())
        return;
    RezoAnalytics::LogEvent("Stage_Retry", RaceParameters() + LastResult("Last_try_result"));
    RezoAnalytics::LogEvent("Stage_Retry_Add", RaceExtraParameters(Economy::selectedBoosters()));
}

void RezoAnalyticsEventHandler::OnFreeRaceResult(int order, int progressValue, int progressMax, bool isNewRecord)
{
    using namespace RezoAnalyticsIDs;
    // Shares the name "Stage_End" with OnRaceEnd but has its own set of keys. The ratio is divided
    // as floats and held between 0 and 1: 3 of 4 gives "0.75", and 5 of 4 gives "1".
    RezoAnalytics::LogEvent("Stage_End", {
        carName, userLevel, LastResult("Result"), {"Order", order}, {"Progress_Value", progressValue}, {"Progress_Max", progressMax},
        {"Progress_Ratio", fmt::format("{:.7G}", Clamp01(float(progressValue) / float(progressMax)))}, {"New_Record", isNewRecord}});
}

void RezoAnalyticsEventHandler::OnFreeRaceEnd(const std::string& raceId, int buyAttempts, bool isWin)
{
    using namespace RezoAnalyticsIDs;
    // "Result" is a bool here and is sent as "True" or "False", not as one of the StageResultType
    // names.
    RezoAnalytics::LogEvent("FreeRaceEnd", {{"RaceName", raceId}, {"BuyTimesCount", buyAttempts}, carName, userLevel, {"Result", isWin}});
}

void RezoAnalyticsEventHandler::OnFreeRideEnd(float distance)
{
    using namespace RezoAnalyticsIDs;
    RezoAnalytics::LogEvent("Free_Ride_general", {
        coinsBefore, goldsBefore, userLevel, daysSinceFirstLaunch, carName, {"Stage_Name", Statistics::currentStageName()},
        {"Free_Ride_distance", StatisticsTiers::GetDistanceAsTier(distance)}});
}

void RezoAnalyticsEventHandler::SendDifficultyCompensatorWinState(StageType type, float factor)
{
    using namespace RezoAnalyticsIDs;
    // The stage type is part of the event name. The factor is rounded to one decimal to keep its
    // values few: 1.26 is sent as "1.3".
    RezoAnalytics::LogEvent("Compensator_" + ToString(type),
                            {{"Compensator_Factor", fmt::format("{:.1f}", factor)}, carName, chapter, stageName});
}

// Timed events

namespace
{
// Prepares the parameters that the timed events pick from, so that keys and tiers are written in
// one place. Each handler makes one from the figures it was given and uses what it needs.
struct TimedEventParameters
{
    // An event with id 4 and progress 50 gives "Progress" as "50%" and the same text under
    // "Event_4_Progress".
    explicit TimedEventParameters(const TimedEventFigures& event)
        : id("Event_ID", event.id), soft("Soft", TierUtils::ConvertCommon(event.soft)), hard("Hard", TierUtils::ConvertCommon(event.hard)),
          progress("Progress", fmt::format("{}%", event.progress)), ownProgress(fmt::format("Event_{}_Progress", event.id), progress.value)
    {
    }

    AnalyticsParameters OfStage(int stageId, int stageMetaId) const { return {id, {"StageId", stageId}, {"Stage", stageMetaId}}; }

    // The order matters: members are initialised as declared here, and ownProgress copies
    // progress.value, so progress must come before it.
    AnalyticsParameter id, soft, hard, progress, ownProgress;
};
}

void RezoAnalyticsEventHandler::TimedEvent_Started(const TimedEventFigures& event)
{
    using namespace RezoAnalyticsIDs;
    const TimedEventParameters its(event);
    RezoAnalytics::LogEvent("TimedEvent_started", {its.id, its.soft, its.hard, carsUnlocked, userLevel, daysSinceFirstLaunch});
}

void RezoAnalyticsEventHandler::TimedEvent_Ended(const TimedEventFigures& event)
{
    const TimedEventParameters its(event);
    RezoAnalytics::LogEvent("TimedEvent_ended", {its.id, its.progress, its.ownProgress, {"Day", event.currentDay},
                                                 {"StageId", event.currentDayStage}, its.soft, its.hard});
}

void RezoAnalyticsEventHandler::TimedEvent_HardExchange(const TimedEventFigures& event, int hard)
{
    // The "Hard" sent below is the amount that was exchanged, which is why its.hard is not used.
    const TimedEventParameters its(event);
    RezoAnalytics::LogEvent("TimedEvent_hard_exchange", {its.id, {"Hard", TierUtils::ConvertCommon(hard)}, its.progress, its.ownProgress});
}

void RezoAnalyticsEventHandler::TimedEvent_RaceSkip(const TimedEventFigures& event, int stageId, int stageMetaId)
{
    RezoAnalytics::LogEvent("TimedEvent_stage_skiped", TimedEventParameters(event).OfStage(stageId, stageMetaId));
}

void RezoAnalyticsEventHandler::TimedEvent_RaceStart(const TimedEventFigures& event, int stageId, int stageMetaId, int attempts)
{
    const TimedEventParameters its(event);
    // Goes through the common tiers: 1 attempt is sent as "1-1", 12 attempts as "12-13".
    const AnalyticsParameter tries("Attempts", TierUtils::ConvertCommon(attempts));
    // The number of attempts picks the event: 1 or less is the unique start, from 2 on it is a
    // retry.
    RezoAnalytics::LogEvent(attempts > 1 ? "TimedEvent_stage_retry" : "TimedEvent_stage_start_unique",
                            its.OfStage(stageId, stageMetaId) + its.soft + its.hard + tries);
}

void RezoAnalyticsEventHandler::TimedEvent_RaceEnd(const TimedEventFigures& event, int stageId, int stageMetaId, bool success)
{
    const TimedEventParameters its(event);
    RezoAnalytics::LogEvent(success ? "TimedEvent_stage_won" : "TimedEvent_stage_loss",
                            its.OfStage(stageId, stageMetaId) + its.soft + its.hard);
}

void RezoAnalyticsEventHandler::TimedEvent_RaceCancel(const TimedEventFigures& event, int stageId, int stageMetaId)
{
    const TimedEventParameters its(event);
    RezoAnalytics::LogEvent("TimedEvent_stage_cancel", its.OfStage(stageId, stageMetaId) + its.soft + its.hard);
}

void RezoAnalyticsEventHandler::TimedEvent_DayLockedTimerSkipped(const TimedEventFigures& event)
{
    const TimedEventParameters its(event);
    // The id is put in the key, so that the days of each event can be read apart: day 2 of event 4
    // is sent as "Event_4_Day" with "2".
    RezoAnalytics::LogEvent("TimedEvent_day_locked_timer_skipped",
                            {its.id, {fmt::format("Event_{}_Day", event.id), event.currentDay}, its.soft, its.hard});
}
