#include "campaign/Campaign.h"

int CampaignsIds::ChapterIdToCampaignIdFast(int chapterId)
{
    if (IsValidMonoId(chapterId) || IsValidXId(chapterId))
        return chapterId;
    for (const int campaign : {MONO_ID_BASE, RANDOM, X_ID_BASE, STORY, TIMED_EVENT_ID_BASE, FREE, MULTIPLAYER, FREE_RIDE})
        if (chapterId >= campaign && chapterId < campaign + 1000)
            return campaign;
    return INVALID;
}
