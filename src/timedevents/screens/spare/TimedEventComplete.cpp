/*
 * Claims the reward of a finished chapter in the timed event's game space and closes the chapter,
 * then opens the rewarding screen and makes it the target view.
 */
#include "timedevents/screens/spare/TimedEventComplete.h"
#include "campaign/Campaign.h"
#include "core/GameSpace.h"
#include "timedevents/screens/EventRewardScreens.h"

bool GameEvent_TimedEventComplete::StartShow(ContextOwner& screens)
{
    ChapterManager::ClaimRewardForChapterAndClose(CampaignsIds::ChapterIdToCampaignId(chapterId()), chapterId(), GameSpaceType::TimedEvent);
    return SetTargetView(&screens.Push<UITimedEventRewardingContext>());
}
