/*
 * Decides whether a campaign is open, builds and selects its races, and leads the player to its
 * screen. A campaign is gated by one story stage, which must have been won at least once.
 * OpenCampaignRaceChain picks the way by race type: the story and special races go through a story
 * chapter, the others to screens of their own. Some screens open through MapScreens with a
 * callback, so the work that follows travels inside the callback and must not rely on the caller's
 * screens. ContinueCampaign enters by the same path, without opening a race.
 */
#include "campaign/Campaign.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "flow/ContextOwner.h"
#include "race/Race.h"
#include "services/Statistics.h"

// Gates

int CampaignsManager::GetCampaignLockStageId(int campaignId)
{
    const auto& general = GlobalParams::instance().general;
    switch (RaceTypeOfCampaign(campaignId))
    {
    case RaceType::XRace: return general.xRaceUnlockStageId;
    case RaceType::MonoRace: return general.monoRaceUnlockStageId;
    case RaceType::RandomRace: return general.randomRaceUnlockStageId;
    case RaceType::TimedEvent: return general.timedEventUnlockStageId;
    case RaceType::FreeRide: return general.freeRideUnlockStageId;
    // -1 means that no stage gates this type; IsEnabled and GetCampaignLockDescription both test
    // for it.
    default: return -1;
    }
}

bool CampaignsManager::IsEnabled(int campaignId)
{
    const int gate = GetCampaignLockStageId(campaignId);
    // One win on the gate stage is enough, and a campaign without a gate is open from the start.
    return gate == -1 || Statistics::GetNumberOfStageSuccessfulTries(gate) > 0;
}

std::string CampaignsManager::GetCampaignLockDescription(int campaignId)
{
    const int gate = GetCampaignLockStageId(campaignId);
    // The last two digits of a stage id are its number in the chapter: a gate of 500312 shows 12.
    return gate == -1 ? "" : FormatText(LocDB::Get("#locked_by_story_chapter"),
                                        CampaignsIds::StageIdToOrderInCampaign(gate), gate % 100);
}

// Races

std::shared_ptr<StageMetaWrapper> CampaignsManager::CreateRaceMetaWrapper(int campaignId, const StageMetaVask& stage)
{
    const RaceType type = RaceTypeOfCampaign(campaignId);
    // Where the type fixes the car, the campaign's relative chain id doubles as the car id; -1
    // leaves the car unset.
    const int carId = RaceTypeTraits::IsRaceCarHardcoded(type) ? CampaignsIds::GetRelativeChainId(campaignId) : -1;
    // A type that is not special is built as a plain Race, whatever the campaign's own type.
    auto race = std::make_shared<StageMetaWrapper>(stage, RaceTypeTraits::IsRaceSpecial(type) ? type : RaceType::Race, carId);
    if (type == RaceType::RandomRace)
        race->orderInView = 0;
    return race;
}

void CampaignsManager::SelectRace(const std::shared_ptr<StageMetaWrapper>& race)
{
    const std::shared_ptr<StageMetaWrapper> kept = race;       // its card may go with the list
    if (!kept)
        return;
    // The choice is made before the event goes out. A null race was turned away above, so callers
    // may pass one when there is nothing to select.
    kept->Select();
    kept->SendSelectEvent();
}

// The way into a campaign

static void OpenChapterOfStage(int stageId, int campaignId, bool openStageForRace, MapScreens::Action afterCallback)
{
    const bool isStory = CampaignsIds::IsStoryCampaign(campaignId);
    // A story stage carries its chapter in its id, while a special race must be looked up for the
    // story chapter it belongs to.
    int chapterId = isStory ? CampaignsIds::GetChapterIdFromStageId(stageId) : TimedSpecialRaces::FindStoryChapterId(stageId);
    // No chapter was found, for example because the caller had no particular stage, so the story
    // opens at the last unlocked one.
    if (chapterId < 1)
        chapterId = ChapterManager::GetLastUnlockedChapterId(CampaignsIds::STORY);
    std::shared_ptr<StageMetaWrapper> race;
    // A story race is built from the stage's record. Failing that, the drawn special races are
    // searched by the same id. With openStageForRace false both branches fail and race stays null,
    // so only the chapter is shown.
    if (const StageMetaVask* stage = StageUtils::GetStageMeta(stageId); stage && isStory && openStageForRace)
        race = CampaignsManager::CreateRaceMetaWrapper(campaignId, *stage);
    else if (const auto drawn = TimedSpecialRaces::FindStageMeta(stageId); drawn && openStageForRace)
        race = std::make_shared<StageMetaWrapper>(drawn);
    // Captures by value: the lambda may run after this function has returned, and its copy of the
    // shared pointer keeps the race alive until then.
    MapScreens::OpenStory([=]
    {
        MapScreens::ShowChapter(*ContextOwner::current(), chapterId);      // the caller's screens may have gone with their state
        CampaignsManager::SelectRace(race);
        if (afterCallback)
            afterCallback();
    });
}

static void OpenFreeRaceOfStage(ContextOwner& screens, int stageId, bool openStageForRace)
{
    const StageMetaVask* stage = StageUtils::GetStageMeta(stageId);
    const FreeRaceInfo* race = stage ? FreeRaceManager::GetFreeRaceInfo(stage->order) : nullptr;
    // ShowFreeRaces stands first in the condition so that the list is shown even when there is no
    // race to select. A locked race is not selected.
    if (MapScreens::ShowFreeRaces(screens) && race && !race->IsLocked() && openStageForRace)
        CampaignsManager::SelectRace(race->CreateRaceMetaWrapper());
}

void CampaignsManager::OpenCampaignRaceChain(ContextOwner& screens, int stageId, int campaignId, bool openStageForRace,
                                             std::function<void()> afterCallback)
{
    const RaceType type = RaceTypeOfCampaign(campaignId);
    if (CampaignsIds::IsStoryCampaign(campaignId) || RaceTypeTraits::IsRaceSpecial(type))
        OpenChapterOfStage(stageId, campaignId, openStageForRace, afterCallback);
    else if (type == RaceType::FreeRide)
        MapScreens::OpenFreeRide(afterCallback);
    else if (type == RaceType::Multiplayer)
        MapScreens::OpenMultiplayer(afterCallback);
    else if (type == RaceType::FreeRace)
    {
        OpenFreeRaceOfStage(screens, stageId, openStageForRace);
        // The free races are shown directly on the given screens, with no callback to pass along,
        // so it is called here.
        if (afterCallback)
            afterCallback();
    }
    else if (type == RaceType::TimedEvent)
    {
        MapScreens::OpenTimedEvent([=]
        {
            if (openStageForRace)
                MapScreens::ContinueTimedEvent();
            if (afterCallback)
                afterCallback();
        });
    }
}

void CampaignsManager::ContinueCampaign(ContextOwner& screens, int campaignId)
{
    // The exchange comes first, so the flag is used up by this call even when the last campaign
    // was not the story.
    const bool toLastRace = std::exchange(forceAnimateCampaignRaceChainNextTime, false) && CampaignsIds::IsStoryCampaign(RaceContextData::lastCampaignId);
    // -1 stands for no particular stage. The last argument keeps a race from being selected, so
    // the player only arrives at the chapter.
    OpenCampaignRaceChain(screens, toLastRace ? RaceContextData::lastStageId() : -1, campaignId, false);
}
