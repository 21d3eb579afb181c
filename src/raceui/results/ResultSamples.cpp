// Results for `tools/playtest screens`: a real race is driven to its end, and a win gets all that one can bring.
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "data/records/StageRecords.h"
#include "economy/items/InventoryUtils.h"
#include "flow/ContextOwner.h"
#include "race/RaceManager.h"
#include "race/RaceSummary.h"
#include "raceui/RaceStates.h"
#include "raceui/SampleRace.h"
#include "raceui/results/UIRaceResultsDetailed.h"

// The total is the sum of its parts: 1800 + 280 + 240 + 180 + 360 + 100 = 2960. Whoever changes a
// bonus here has to change totalCoinsReward too.
static RaceSummary SampleWin()
{
    return {.isCompletionSuccessful = true, .timeSpent = 74.3f, .finishRank = 1, .totalCoinsReward = 2960, .goldReward = 5,
            .raceBonusValue = 1800, .overtakesCount = 14, .overtakesValue = 280, .overtakesX2Count = 6,
            .overtakesX2Value = 240, .driftBonusSeconds = 9, .driftBonusValue = 180, .cleanBonusValue = 360, .nitroBonusValue = 100,
            .inventoryItems = {InventoryUtils::Create("container_11", 1), InventoryUtils::Create("fuel", 2)}};
}

// The state comes first, as the results screen is dereferenced without a test. With isCounted
// false the wait ends there, while the animation may still run.
static Task AwaitResult(ScreenSample& sample, bool isCounted = true)
{
    co_await Until([] { return States::IsCurrent<RaceResultState>(); });
    if (isCounted)
        co_await Until([&sample] { return sample.Screens().Get<UIRaceResultsDetailed>()->isAnimationFinished(); });
}

// Lets a real race end, then puts the given summary in place of the real one before the result
// state is reached. Only the experience is kept from the real race.
static Task ShowSampleWin(ScreenSample& sample, RaceSummary summary, int campaignId, bool isCounted = true)
{
    LoadSampleRace(StageType::Race);
    co_await Until([] { return States::IsCurrent<RaceEndState>(); });
    summary.experienceReward = RaceSummary::current->experienceReward;         // that much he has been given
    *RaceSummary::current = summary;
    RaceContextData::lastCampaignId = campaignId;
    // A free race result also needs a remembered race of that kind, since the one driven is an
    // ordinary race.
    if (CampaignsIds::IsFreeRace(campaignId))
        RaceContextData::RememberRace(FreeRaceManager::GetFreeRaceInfo(1)->CreateRaceMetaWrapper(), campaignId);
    if (campaignId == CampaignsIds::RANDOM)
        RaceContextData::lastRaceType = RaceType::RandomRace;
    co_await AwaitResult(sample, isCounted);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, Finish)
{
    // Not counted, so the sample is taken while the result is still being animated.
    sample.settleSeconds = 2.05f;
    sample.hasWayBack = false;                         // its buttons are yet to come
    return ShowSampleWin(sample, SampleWin(), CampaignsIds::STORY, false);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, Won)
{
    return ShowSampleWin(sample, SampleWin(), CampaignsIds::STORY);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, DoubleReward)
{
    return ShowSampleWin(sample, SampleWin(), CampaignsIds::RANDOM);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, Lost)
{
    co_await DriveSampleRace(sample, StageType::CleanRide, 20);
    // The loss comes from the race itself, so its own summary is shown and none is put in.
    RaceGameCtx::instance->raceManager->EndRace();     // as by a touch too many
    co_await AwaitResult(sample);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, LostByPlace)
{
    return ShowSampleWin(sample, {.timeSpent = 74.3f, .finishRank = 4, .whyLost = "#ui_race_lost_place"}, CampaignsIds::STORY);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, FreeRace)
{
    RaceSummary summary = SampleWin();
    // Saved before the result opens, with the same 7 checkpoints as the summary below.
    FreeRaceManager::SaveResult(1, 7);
    summary.checkpointsReachedCount = 7;
    summary.checkpointsReachedValue = 1400;
    // Keeps the total equal to its parts: 2960 + 1400 = 4360.
    summary.totalCoinsReward += 1400;
    return ShowSampleWin(sample, summary, CampaignsIds::FREE);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, FreeRaceTimeOver)
{
    return ShowSampleWin(sample, {.finishRank = -1, .whyLost = "#ui_race_lost_time", .distance = 1300}, CampaignsIds::FREE);
}
