/*
 * Calls the analytics handler directly and checks the order of the keys, and that the number 1200
 * arrives as text under the third one.
 */
#include "services/Analytics.h"
#include "foundation/Lists.h"
#include "services/analytics/RezoAnalytics.h"
#include <doctest/doctest.h>

TEST_CASE("what the button for a double reward would tell")
{
    const AnalyticsParameters told = RezoAnalyticsEventHandler::OnDoubleRewardButtonClick(1200, 3);
    CHECK(Join(" ", Map(told, [](const AnalyticsParameter& one) { return one.key; })) ==
          "Coins_Before Golds_Before Coins_offer Golds_offer User_Level Days_Since_First_Launch Chapter");
    CHECK(told[2].value == "1200");
}
