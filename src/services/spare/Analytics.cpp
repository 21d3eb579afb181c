/*
 * Puts together the parameters for a click on the double reward button: two offers under their own
 * keys, among shared ones.
 */
#include "services/Analytics.h"
#include "services/analytics/RezoAnalyticsIDs.h"

std::vector<AnalyticsParameter> RezoAnalyticsEventHandler::OnDoubleRewardButtonClick(int coinsOffer, int goldsOffer)
{
    using namespace RezoAnalyticsIDs;
    return {coinsBefore, goldsBefore, {"Coins_offer", coinsOffer}, {"Golds_offer", goldsOffer}, userLevel, daysSinceFirstLaunch, chapter};
}
