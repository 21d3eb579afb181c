#include "campaign/Campaign.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "engine/Log.h"
#include "race/Race.h"

namespace
{
struct CampaignNames
{
    RaceType type;
    const char *name, *tag;
};

const CampaignNames* FindCampaignNames(int campaignId)
{
    static constexpr CampaignNames names[] = {
        {RaceType::Race,        "Story",       "#story_race"},
        {RaceType::XRace,       "XRace",       "#xrace"},
        {RaceType::MonoRace,    "MonoRace",    "#mono_race"},
        {RaceType::RandomRace,  "RandomRace",  "#random_race"},
        {RaceType::FreeRace,    "FreeRace",    "#free_race"},
        {RaceType::FreeRide,    "FreeRide",    "#free_ride"},
        {RaceType::TimedEvent,  "TimedEvent",  "#timed_event"},
        {RaceType::Multiplayer, "Multiplayer", "#multiplayer"},
    };
    const RaceType type = RaceTypeOfCampaign(campaignId);
    const bool isKnown = type != RaceType::Race || CampaignsIds::IsStoryCampaign(campaignId);
    return isKnown ? std::ranges::find(names, type, &CampaignNames::type) : nullptr;
}
}

const char* CampaignsIds::GetName(int campaignId)
{
    if (IsTutorial(campaignId))
        return "Tutorial";
    if (const CampaignNames* names = FindCampaignNames(campaignId))
        return names->name;
    LogError(fmt::format("Cannot get name for CampaignId:{}", campaignId));
    return "Invalid";
}

const char* CampaignsIds::GetCurrentCampaignName()
{
    return GetName(RaceContextData::lastCampaignId);
}

const char* CampaignsIds::GetTag(int campaignId)
{
    if (const CampaignNames* names = FindCampaignNames(campaignId))
        return names->tag;
    LogError(fmt::format("Cannot get tag for CampaignId:{}", campaignId));
    return "Invalid";
}

bool CampaignsIds::IsRandomRaceChainId(int chainId)
{
    return TimedSpecialRaces::IsRandomRaceChain(chainId);
}

int CampaignsIds::ChapterIdToCampaignIdFast(int chapterId)
{
    if (IsCampaignIdAlwaysEqualsChainId(chapterId))
        return chapterId;
    for (const int campaign : {MONO_ID_BASE, RANDOM, X_ID_BASE, STORY, TIMED_EVENT_ID_BASE, FREE, MULTIPLAYER, FREE_RIDE})
        if (IsInCamp(campaign, chapterId))
            return campaign;
    return INVALID;
}

int CampaignsIds::ChapterIdToCampaignId(int chapterId)
{
    if (IsCampaignIdAlwaysEqualsChainId(chapterId))
        return chapterId;
    const auto* chain = BaseModel::GetById<RaceChainMetaVask>(chapterId);
    return chain ? chain->campaignId : INVALID;
}

int CampaignsIds::GetChapterIdFromStageId(int stageId)
{
    return stageId / 100 == TUTORIAL ? STORY : stageId / 100;
}

bool CampaignsIds::IsSpecialRaceStageId(int stageId)
{
    const int chapterId = GetChapterIdFromStageId(stageId);
    return IsRandomRaceChainIdForce(chapterId) || IsCampaignIdAlwaysEqualsChainId(chapterId);
}

bool StageMetaVask::isInitiallyUnlocked() const
{
    const int campaign = CampaignsIds::ChapterIdToCampaignIdFast(raceChainId);
    return (raceChainId == 0 && order == 1) || CampaignsIds::IsRandomCampaign(campaign) || (order == 1 && CampaignsIds::IsValidMonoId(campaign));
}
