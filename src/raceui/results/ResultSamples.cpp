// Results for `tools/playtest screens`: a real race is cut short, and given the outcome that is to be seen.
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "economy/items/InventoryUtils.h"
#include "economy/player/PlayerManager.h"
#include "flow/ContextOwner.h"
#include "race/RaceManager.h"
#include "race/RaceSummary.h"
#include "raceui/RaceStates.h"
#include "raceui/SampleRace.h"
#include "raceui/results/UIRaceResultsDetailed.h"

static RaceSummary SampleWin()
{
    return {.isCompletionSuccessful = true, .timeSpent = 74.3f, .finishRank = 1, .totalCoinsReward = 2960, .goldReward = 5,
            .experienceReward = 40, .raceBonusValue = 1800, .overtakesCount = 14, .overtakesValue = 280, .overtakesX2Count = 6,
            .overtakesX2Value = 240, .driftBonusSeconds = 9, .driftBonusValue = 180, .cleanBonusValue = 360, .nitroBonusValue = 100,
            .inventoryItems = {InventoryUtils::Create("container_11", 1), InventoryUtils::Create("fuel", 2)}};
}

static Task ShowSampleResult(ScreenSample& sample, RaceSummary summary, int campaignId, bool waitsForEnd = true)
{
    co_await DriveSampleRace(sample, StageType::Duel, 3);
    RaceGameCtx::instance->raceManager->EndRace();
    co_await Until([] { return States::IsCurrent<RaceEndState>(); });
    Service<PlayerManager>().AddExperience(summary.experienceReward);
    *RaceSummary::current = summary;
    RaceContextData::lastCampaignId = campaignId;
    if (CampaignsIds::IsFreeRace(campaignId))
        RaceContextData::RememberRace(FreeRaceManager::GetFreeRaceInfo(1)->CreateRaceMetaWrapper(), campaignId);
    if (campaignId == CampaignsIds::RANDOM)
        RaceContextData::lastRaceType = RaceType::RandomRace;
    co_await Until([] { return States::IsCurrent<RaceResultState>(); });
    const UIRaceResultsDetailed* screen = sample.Screens().Get<UIRaceResultsDetailed>();
    if (waitsForEnd)
        co_await Until([screen] { return screen->isAnimationFinished(); });
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, Finish)
{
    sample.settleSeconds = 2.05f;
    sample.hasWayBack = false;                         // its buttons are yet to come
    return ShowSampleResult(sample, SampleWin(), CampaignsIds::STORY, false);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, Won)
{
    return ShowSampleResult(sample, SampleWin(), CampaignsIds::STORY);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, DoubleReward)
{
    return ShowSampleResult(sample, SampleWin(), CampaignsIds::RANDOM);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, Lost)
{
    return ShowSampleResult(sample, {.finishRank = 2}, CampaignsIds::STORY);
}

SCREEN_SAMPLE_TASK(UIRaceResultsDetailed, FreeRace)
{
    RaceSummary summary = SampleWin();
    FreeRaceManager::SaveResult(1, 7);
    summary.checkpointsReachedCount = 7;
    summary.checkpointsReachedValue = 1400;
    summary.totalCoinsReward += 1400;
    return ShowSampleResult(sample, summary, CampaignsIds::FREE);
}
