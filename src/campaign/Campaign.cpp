/*
 * Answers questions about campaigns, chapters and stages, mostly from id ranges and stage types.
 * Ids are first reduced to their campaign, and rules such as the initial unlocking build on that.
 * Only the search for a campaign's last chapter goes through the records.
 */
#include "campaign/Campaign.h"
#include "data/records/StageRecords.h"
#include "data/tuning/GlobalParams.h"
#include "foundation/Console.h"

int CampaignsIds::ChapterIdToCampaignIdFast(int chapterId)
{
    // Has to come before the ranges, which would turn 1005 into 1000 and lose the car. Otherwise
    // the thousand decides: 5003 gives 5000, and 999 lies in no range.
    if (IsValidMonoId(chapterId) || IsValidXId(chapterId))
        return chapterId;
    for (const int campaign : {MONO_ID_BASE, RANDOM, X_ID_BASE, STORY, TIMED_EVENT_ID_BASE, FREE, MULTIPLAYER, FREE_RIDE})
        if (chapterId >= campaign && chapterId < campaign + 1000)
            return campaign;
    return INVALID;
}

const char* CampaignsIds::GetTag(int campaignId)
{
    constexpr std::pair<int, const char*> tags[] = {
        {RANDOM, "#random_race"}, {STORY, "#story_race"}, {FREE, "#free_race"}, {FREE_RIDE, "#free_ride"}, {MULTIPLAYER, "#multiplayer"},
    };
    for (const auto& [id, tag] : tags)
        if (id == campaignId)
            return tag;
    if (IsValidXId(campaignId))
        return "#xrace";
    if (IsValidMonoId(campaignId))
        return "#mono_race";
    if (IsTimedEvent(campaignId))
        return "#timed_event";
    Console::LogError(fmt::format("Cannot get tag for CampaignId:{}", campaignId));
    return "Invalid";
}

int ChapterManager::GetLastChapterId(int campaignId)
{
    int last = 0;
    for (const RaceChainMetaVask& chain : BaseModel::QueryAll<RaceChainMetaVask>())
        if (chain.campaignId == campaignId)
            last = std::max(last, chain.id());
    return last;
}

RaceType StageMetaWrapper::raceType() const
{
    return RaceType::Race;
}

bool StageMetaWrapper::showEasyDrive() const
{
    // Both must agree, so police and elimination stages have no easy drive whatever the setting.
    return easyDriveAllowedByStageType() && GlobalParams::instance().general.easyDriveActiveForStory;
}

bool StageMetaWrapper::withViolators() const
{
    return m_meta.stageType == StageType::Police || m_meta.stageType == StageType::Elimination;
}

bool StageMetaWrapper::easyDriveAllowedByStageType() const
{
    return !withViolators();
}

bool StageMetaVask::isInitiallyUnlocked() const
{
    const int campaign = CampaignsIds::ChapterIdToCampaignIdFast(raceChainId);
    // Open from the start are the first stage of chain 0, any random stage, and the first stage of
    // a mono campaign, such as order 1 in chain 1005.
    return (raceChainId == 0 && order == 1) || CampaignsIds::IsRandomCampaign(campaign) || (order == 1 && CampaignsIds::IsValidMonoId(campaign));
}
