/*
 * Sorts campaign, chapter and stage ids by number and gives campaigns their names and tags. A
 * stage id holds its chapter in the digits above the last two, and a chapter leads to its campaign
 * either by id alone or through its record. An id that fits nowhere gives INVALID or the text
 * "Invalid", so callers must check for these.
 */
#include "campaign/Campaign.h"
#include "campaign/StageMetaWrapper.h"
#include "engine/Log.h"
#include "race/Race.h"

static const RaceKindInfo* FindKindOfCampaign(int campaignId)          // null for the tutorial and unknown ones
{
    const RaceType type = RaceTypeOfCampaign(campaignId);
    // The type Race alone does not prove that the id is the story's, so IsStoryCampaign must
    // agree. The || binds tighter than the ?:, so both tests together choose the result.
    return type != RaceType::Race || CampaignsIds::IsStoryCampaign(campaignId) ? &Info(type) : nullptr;
}

std::string CampaignsIds::GetName(int campaignId)
{
    // Must come before the lookup, which gives null for the tutorial and would end in the error
    // below.
    if (IsTutorial(campaignId))
        return "Tutorial";
    if (const RaceKindInfo* kind = FindKindOfCampaign(campaignId))
        return kind->type == RaceType::Race ? "Story" : ToString(kind->type);
    LogError(fmt::format("Cannot get name for CampaignId:{}", campaignId));
    return "Invalid";
}

std::string CampaignsIds::GetCurrentCampaignName()
{
    return GetName(RaceContextData::lastCampaignId);
}

const char* CampaignsIds::GetTag(int campaignId)
{
    if (const RaceKindInfo* kind = FindKindOfCampaign(campaignId))
        return kind->tag;
    LogError(fmt::format("Cannot get tag for CampaignId:{}", campaignId));
    return "Invalid";
}

int CampaignsIds::ChapterIdToCampaignIdFast(int chapterId)
{
    if (IsCampaignIdAlwaysEqualsChainId(chapterId))
        return chapterId;
    // Needs no record, unlike ChapterIdToCampaignId. The first campaign that accepts the id wins,
    // so the order matters if two could accept it.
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
    // Stage 500012 gives chapter 5000. Stages of the tutorial count as part of the story's first
    // chapter.
    return stageId / 100 == TUTORIAL ? STORY : stageId / 100;
}

bool CampaignsIds::IsSpecialRaceStageId(int stageId)
{
    const int chapterId = GetChapterIdFromStageId(stageId);
    return IsRandomRaceChainIdForce(chapterId) || IsCampaignIdAlwaysEqualsChainId(chapterId);
}
