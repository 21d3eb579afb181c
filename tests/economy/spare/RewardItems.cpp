/*
 * Places three reward widgets on the current canvas without the screens around them, fills each
 * and reads what it shows.
 */
#include "economy/Customer.h"
#include "economy/screens/spare/RewardItems.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "playtester/Widgets.h"

TEST_CASE_FIXTURE(Customer, "rewards that stand alone find their widgets")
{
    SceneObject& canvas = ContextOwner::current()->canvas->object();
    // No coins and 12 gold: the figure that is 0 must hide its text.
    NewWidget("rewardCurrencyItem", canvas).Get<RewardCurrencyItem>()->Set(0, 12);
    NewWidget("rewardCarItem", canvas).Get<RewardCarItem>()->SetId(vanta);
    NewWidget("rewardInfoItem", canvas).Get<RewardInfoItem>()->SetCaption("Canada");
    Run(1);
    CHECK_FALSE(Shown("softText"));
    CHECK(Says("hardText", "12"));
    CHECK(Says("rewardCarItem", "Vanta"));
    CHECK(Says("rewardInfoItem", "Canada"));
    CHECK(errors == 0);
}
