// What the analytics are told of items, the shop and the controls.
#include "data/records/EconomyRecords.h"
#include "foundation/Lists.h"
#include "persistence/InputControlSaveData.h"
#include "services/Analytics.h"
#include "services/analytics/RezoAnalyticsIDs.h"
#include "store/Store.h"
#include <fmt/format.h>

namespace
{
// Builds the four or five parameters that the three item events below share. The two literal pairs
// hold their text at once, while userLevel, chapter and stageName are only pointers to facts that
// LogEvent reads when it sends. Chapter and stageName need a stage, so before a race has been
// chosen just three of the five go out.
AnalyticsParameters InventoryParameters(const std::string& stringId, int count)
{
    using namespace RezoAnalyticsIDs;
    return {{"ID", stringId}, {"Count", count}, userLevel, chapter, stageName};
}

// Six facts as a base to which OnFuelBonus and OnVIPBought add their own with operator+. LogEvent
// keeps the first ten parameters, so a caller has room for four more.
AnalyticsParameters BasicProgress()
{
    using namespace RezoAnalyticsIDs;
    return {userLevel, stagesCompleted, carsUnlocked, daysSinceFirstLaunch, racesPlayed, chapter};
}

// One event per offer, named after the item, with the state telling a request from a success.
void SendSpecialOffer(const StoreItemMetaVask* item, const char* state)
{
    using namespace RezoAnalyticsIDs;
    // The null test has to come before item->name is read. LogEvent checks IsRunning too, but
    // asking here saves the text work below.
    if (!item || !RezoAnalytics::IsRunning())
        return;
    // Cutting the name at each affix and joining the pieces with nothing takes the affix out:
    // "#inapp_special_pack_x_name" becomes "x_name", then "x", and the event is "Special_Offer_x".
    std::string offer = item->name;
    for (const char* affix : {"#inapp_special_pack_", "_name"})
        offer = Join("", Split(offer, affix));
    RezoAnalytics::LogEvent("Special_Offer_" + offer, {
        carsUnlocked, userLevel, coinsBefore, goldsBefore, daysSinceFirstLaunch, racesPlayed,
        {"Banner_Purcased", UIShopContext::lastReason() == ShopEnteredReasonType::SpecialOfferBanner}, {"Purchase_State", state}});
}

// Unlike the special offers, all subscriptions share one event name and are told apart by "ID". A
// null item sends nothing.
void SendSubscription(const StoreItemMetaVask* item, const char* state)
{
    using namespace RezoAnalyticsIDs;
    if (item)
        RezoAnalytics::LogEvent("Subscription", {{"ID", item->storeItemId}, carsUnlocked, userLevel, coinsBefore, goldsBefore,
                                                 daysSinceFirstLaunch, racesPlayed, {"Purchase_State", state}});
}

// OnVIPBought has event names for just these three levels. Both VIP events ask this first, so a
// delivery with level 0 or 4 is not reported.
bool HasVIPLevel(const VIPDeliveryMetaVask& delivery)
{
    return delivery.level >= 1 && delivery.level <= 3;
}

std::string VIPBonusType(const VIPDeliveryMetaVask& delivery, RaceType raceType)       // empty for a gift that is not counted
{
    using enum VIPReasonForAdding;
    // The reason's text opens each counted type, with the price after it where the same reason can
    // bring different gifts. A price of 5 for ChaptersComplete ends the text in "_5".
    const std::string reason = ToString(delivery.reason);
    switch (delivery.reason)
    {
    case FirstRealBuy: return reason;
    case ChaptersComplete: return fmt::format("{}_{}", reason, delivery.price);
    // Both reasons put the race type between reason and price. An ordinary Race gives the empty
    // text, which makes OnVIPBonus send nothing.
    case WinsSpecRacesNoBoosters:
    case WinsSpecRacesFirstAttempt:
        return raceType == RaceType::Race ? "" : fmt::format("{}_{}_{}", reason, ToString(raceType), delivery.price);
    default: return {};
    }
}
}

// Items and cars

void RezoAnalyticsEventHandler::SendGachaContainerUsed(const std::string& stringId, int count)
{
    RezoAnalytics::LogEvent("Container_used", InventoryParameters(stringId, count));
}

void RezoAnalyticsEventHandler::SendGachaInventoryAdd(const std::string& stringId, int count)
{
    RezoAnalytics::LogEvent("Inventory_got", InventoryParameters(stringId, count));
}

void RezoAnalyticsEventHandler::SendGachaInventoryRemove(const std::string& stringId, int count)
{
    // Only the spending event also names the car. It goes last, as the sixth parameter.
    RezoAnalytics::LogEvent("Inventory_spent", InventoryParameters(stringId, count) + RezoAnalyticsIDs::carName);
}

void RezoAnalyticsEventHandler::OnCarBodyKitPurchased(const std::string& bodyKit)
{
    using namespace RezoAnalyticsIDs;
    RezoAnalytics::LogEvent("Car_BodyKit_Purchase",
                            {racesPlayed, coinsBefore, goldsBefore, userLevel, daysSinceFirstLaunch, carName, {"BodyKit_name", bodyKit}});
}

// The kit is part of the event name here, so each kit has an event of its own and the part is the
// parameter.
void RezoAnalyticsEventHandler::OnCarBodyPartPurchased(const std::string& bodyKit, const std::string& bodyPart)
{
    using namespace RezoAnalyticsIDs;
    RezoAnalytics::LogEvent("Car_BodyKit_" + bodyKit, {carName, userLevel, {"BodyPart_name", bodyPart}});
}

// The shop

void RezoAnalyticsEventHandler::OnSpecialPurchaseRequested(const StoreItemMetaVask* item) { SendSpecialOffer(item, "Request"); }
void RezoAnalyticsEventHandler::OnSpecialPurchaseSuccessful(const StoreItemMetaVask* item) { SendSpecialOffer(item, "Success"); }
void RezoAnalyticsEventHandler::OnSubscriptionPurchaseRequested(const StoreItemMetaVask* item) { SendSubscription(item, "Request"); }
void RezoAnalyticsEventHandler::OnSubscriptionPurchaseSuccessful(const StoreItemMetaVask* item) { SendSubscription(item, "Success"); }

void RezoAnalyticsEventHandler::OnInstantUpgradeSuccess(int carId, int upgradeLevel)
{
    using namespace RezoAnalyticsIDs;
    // The car comes from carId and not from the carName fact, which tells the current car and may
    // be another one. The level stands in the name as well: level 3 gives
    // "Instant_Upgrade_3_Success".
    RezoAnalytics::LogEvent(fmt::format("Instant_Upgrade_{}_Success", upgradeLevel), {
        coinsBefore, goldsBefore, purchasesSuccessful, carsUnlocked, {"Car_Name", Statistics::GetCarNameByID(carId)},
        {"Car_Upgrade_Level", upgradeLevel}});
}

void RezoAnalyticsEventHandler::OnFuelBonus(CostType paidWith)
{
    using enum CostType;
    // The way of paying picks the event name. A cost type other than these three leaves a null
    // pointer, and the condition then sends nothing.
    if (const char* name = paidWith == RealMoney ? "Fuel_max" : paidWith == Gold ? "Fuel_purchase" : paidWith == Ads ? "Fuel_video" : nullptr)
        RezoAnalytics::LogEvent(name, BasicProgress() + RezoAnalyticsIDs::stageName);
}

void RezoAnalyticsEventHandler::OnVIPBought(const VIPDeliveryMetaVask& delivery, const std::string& boughtType)
{
    if (!HasVIPLevel(delivery))
        return;
    // This is recorded in the statistics even when the analytics are not running, since only
    // LogEvent asks about that.
    Statistics::SetHadVIPAccount();
    // A duration below one day, zero included, stands for no end. 30 days give "30_Days".
    const AnalyticsParameter time("Activation_Time", delivery.durationDays < 1 ? "Infinity" : fmt::format("{}_Days", delivery.durationDays));
    // The last branch can be Bronze without a test, because HasVIPLevel has let through only
    // levels 1 to 3.
    RezoAnalytics::LogEvent(delivery.level == 3 ? "VIP_Gold" : delivery.level == 2 ? "VIP_Silver" : "VIP_Bronze",
                            BasicProgress() + time + AnalyticsParameter("Bought_Type", boughtType));
}

void RezoAnalyticsEventHandler::OnVIPBonus(const VIPDeliveryMetaVask& delivery, RaceType raceType)
{
    // Two conditions must hold: a level from 1 to 3, and a type that is not empty.
    if (const std::string type = VIPBonusType(delivery, raceType); HasVIPLevel(delivery) && !type.empty())
        RezoAnalytics::LogEvent("VIP_Bonus", {{"Bonus_Type", type}});
}

void RezoAnalyticsEventHandler::SendOpenLinkEvent(const std::string& url, const std::string& reason)
{
    AnalyticsParameters parameters{{"Url", url}};
    // Without a reason the key is left out altogether, so that no empty value is sent.
    if (!reason.empty())
        parameters.emplace_back("Reason", reason);
    RezoAnalytics::LogEvent("OpenLink", parameters);
}

void RezoAnalyticsEventHandler::SendCrossPromoEvent(const std::string& gameName, const std::string& reason)
{
    RezoAnalytics::LogEvent("Crosspromo", {{"Game", gameName}, {"Reason", reason}});
}

void RezoAnalyticsEventHandler::SendPriceParseError(const std::string& price)
{
    RezoAnalytics::LogEvent("PriceParceError", {{"price", price}, {"culture", "Invariant"}});      // numbers are read alike everywhere
}

// Controls

void RezoAnalyticsEventHandler::SendControllerInputProfile(const InputControlProfile& profile)
{
    const std::string steering = ToString(profile.steering);
    // Tilt gets one decimal, the other ways of steering two: 1.5 is sent as "1.5" or as "1.50".
    // The same text goes out twice, once under the common key and once under a key that ends in
    // the steering type, so each type's values can be looked at alone.
    const std::string sensitivity = fmt::format("{:.{}f}", profile.steeringSensitivity, profile.steering == SteeringType::DeviceTilt ? 1 : 2);
    RezoAnalytics::LogEvent("ControllerInputProfile", {{"Steering", steering}, {"Sensitivity", sensitivity},
                                                       {"Sensitivity_" + steering, sensitivity}, RezoAnalyticsIDs::userLevel});
}

void RezoAnalyticsEventHandler::OnTutorialSteeringTypeSelected(SteeringType steeringType)
{
    RezoAnalytics::LogEvent("Tutorial_Steer_Type", {{"Steering", ToString(steeringType)}});
}

void RezoAnalyticsEventHandler::OnTutorialInputSchemeSelected(AccelerationType accelerationType)
{
    RezoAnalytics::LogEvent("Tutorial_Input_Scheme", {{"Acceleration", ToString(accelerationType)}});
}
