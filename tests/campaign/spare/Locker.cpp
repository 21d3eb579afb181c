/*
 * Checks that a campaign still locked opens a modal window in place of the action its button has,
 * and that a recorded win on its lock stage gives the button back.
 */
#include "campaign/Campaign.h"
#include "campaign/screens/spare/CampaignLocker.h"
#include "flow/Game.h"
#include "services/Statistics.h"

TEST_CASE_FIXTURE(Game, "the button of a locked campaign only says why")
{
    SceneObject& widget = NewObject("random races");
    Button& button = widget.Add<Button>();
    widget.Add<CampaignLocker>().campaignId = CampaignsIds::RANDOM;
    int opened = 0;
    const Subscription clicked = button.clicked.Subscribe([&opened] { ++opened; });
    button.Click();
    CHECK(IsOpen("UIModalWindowContext"));
    CHECK(opened == 0);
    Statistics::CommitRaceResult(CampaignsManager::GetCampaignLockStageId(CampaignsIds::RANDOM), StageResultType::Win);
    button.Click();
    button.Click();
    // Two, not three: the click refused before the win is not made up for later.
    CHECK(opened == 2);
}
