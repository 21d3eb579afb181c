/*
 * Turns game events into analytics reports. Awake subscribes plain functions to the global events
 * and to the signals of AdsManager; these build their parameters from the event, the statistics
 * and the economy, and hand them to RezoAnalytics or RezoAnalyticsEventHandler. Start reports the
 * launch, the build and the quality settings, then leaves a task waiting for the connection before
 * it names the server. The handlers keep no state of their own, so the figures are read at the
 * moment of the report.
 */
#include "services/analytics/AnalyticsListener.h"
#include "carmodel/CarModelEvents.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "economy/EconomyEvents.h"
#include "engine/device/Device.h"
#include "flow/States.h"
#include "guidance/GuidanceEvents.h"
#include "persistence/Protocol.h"
#include "race/RaceEvents.h"
#include "render/QualityDatabase.h"
#include "render/QualityManager.h"
#include "services/AdsManager.h"
#include "services/Analytics.h"
#include "services/analytics/RezoAnalyticsIDs.h"
#include "store/Store.h"
#include "store/StoreEvents.h"
#include <fmt/format.h>

// ToString turns the values into these names, and they go out as report parameters, so renaming
// one changes the reported data.
DESCRIBE_ENUM(CustomAdsResult, OK, NotReady, Loading);
DESCRIBE_ENUM(CustomShowAdResult, Shown, Failed, Skipped);
DESCRIBE_ENUM(VIPBoughtType, Points, Hard, Real);
DESCRIBE_ENUM(ShopEnteredReasonType, None, CarBuying, CarSkipDelivery, UpgradeBuying, UpgradeSkipDelivery, FuelBuying, FuelNotEnough,
              CarPaint, CashForFreeBanner, BoosterBuying, NoFreeMechanics, ContainersBuy, SpecialOfferBanner, ResetRandomRaces, VIP,
              MechanicSP, SPTimerBanner, Seller, XRaceSkipTimer, Subscription, CustomizationBodyKit, CustomizationBodyPart);

namespace
{
// The start

void SendGameInfoData()
{
    using namespace RezoAnalyticsIDs;
    RezoAnalytics::LogEvent("GameBuildInfo", {{"Installer", ""}, {"InstallMode", "Unknown"},       // a desktop tells neither
                                              coinsBefore, goldsBefore, purchasesSuccessful, carsUnlocked});
}

void SendConnectedConfigServer()
{
    RezoAnalytics::LogEvent("ConfigServer", {{"ServerName", Protocol::GetProtocol().GetConnectedServerName()}});
}

void SendQualitySettings()
{
    const QualityInfo found = QualityManager::AutoDetectedQualityInfo();
    RezoAnalytics::LogEvent("Quality_Settings", {
        {"Device_Model", PlatformName()}, {"Device_GPU", found.gpuName}, {"Device_Quality_Detected_Level", found.detectedLevel},
        {"Device_Quality_Current_Level", QualityManager::GetCurrentSavedLevel()}, {"Device_Quality_Gflops", found.GetGflopsAsString()},
        {"Device_Quality_Auto_Detecting", QualityManager::IsCurrentLevelAutoDetected()}});
}

// The shop and adverts

void OnShopEntered(const ShopEnteredEvent& event)
{
    using namespace RezoAnalyticsIDs;
    using enum ShopEnteredReasonType;
    // Skipping a delivery counts as Hard and buying a car or an upgrade as Soft. Other reasons,
    // FuelNotEnough among them, fall through to the plain name, and the reason itself is not sent.
    const char* name = event.reason == CarSkipDelivery || event.reason == UpgradeSkipDelivery ? "Shop_Enter_Hard"
                       : event.reason == CarBuying || event.reason == UpgradeBuying           ? "Shop_Enter_Soft"
                       : event.reason == FuelBuying                                           ? "Shop_Enter_Fuel"
                                                                                              : "Shop_Enter";
    RezoAnalytics::LogEvent(name, {userLevel, stagesCompleted, carsUnlocked, chapter});
}

void SendPurchase(const char* step, const PurchaseInfo& purchase)
{
    using namespace RezoAnalyticsIDs;
    using enum Statistics::NumberOfPurchasesType;
    // Reward items are left out at every step; OnPurchaseSuccessful reports their success under
    // another name. A missing item ends here too, because the id is read next.
    if (!purchase.storeItem || purchase.storeItem->IsRewardItem())
        return;
    const std::string& id = purchase.storeItem->storeItemId;
    const std::string state = States::current ? States::current->object().name : "";
    // The report is named after the current state, cut at the first "State": GarageState with
    // Purchase_Request gives Garage_Purchase_Request. If the name has no such part, find returns
    // npos and substr keeps the whole; with no current state, the report begins with an
    // underscore.
    const std::string name = fmt::format("{}_{}", state.substr(0, state.find("State")), step);
    // The separate counts go out as tiers, but the ratio uses the plain numbers, so 2 successes in
    // 5 requests read 2:5.
    RezoAnalytics::LogEvent(name, {
        {"ID", id}, {"Purchases_Requested", StatisticsTiers::GetNumberOfPurchaseAsTier(Request, id)},
        {"Purchases_Successful", StatisticsTiers::GetNumberOfPurchaseAsTier(Success, id)},
        {"Purchases_Successful_To_Requested",
         fmt::format("{}:{}", Statistics::GetNumberOfPurchase(Success, id), Statistics::GetNumberOfPurchase(Request, id))},
        daysSinceFirstLaunch, {"Launches_To_First_Purchase", StatisticsTiers::launchesToFirstPurchaseAsTier()}, stagesCompleted,
        carsUnlocked, carName});

    // A second report with the same id carries the rest, and the reason only where one is known.
    AnalyticsParameters extra{{"ID", id}, coinsBefore, goldsBefore, racesPlayed, userLevel, chapter};
    if (purchase.reason != ShopEnteredReasonType::None)
        extra.emplace_back("Reason", ToString(purchase.reason));
    RezoAnalytics::LogEvent(name + "_Add", extra);
}

void OnPurchaseSuccessful(const PurchaseSuccessfulEvent& event)
{
    using namespace RezoAnalyticsIDs;
    // An event without an item takes the else branch, where SendPurchase drops it.
    if (const StoreItemMetaVask* item = event.info.storeItem; item && item->IsRewardItem())
        RezoAnalytics::LogEvent("Cash_Free_Ad", {{"ID", item->storeItemId}, coinsBefore, goldsBefore, daysSinceFirstLaunch, racesPlayed,
                                                 userLevel, stagesCompleted, carsUnlocked, chapter});
    else
        SendPurchase("Purchase_Success", event.info);
}

void SendRewardedAd(const char* name, const std::string& result)
{
    using namespace RezoAnalyticsIDs;
    RezoAnalytics::LogEvent(name, {racesPlayed, carName, daysSinceFirstLaunch, chapter, stageName, {"Result", result}});
}

// Cars

AnalyticsParameter NameOfCar(int carId)
{
    return {"Car_Name", Statistics::GetCarNameByID(carId)};
}

void OnCarPurchasedChange(const CarPurchasedChangeEvent& event)
{
    using namespace RezoAnalyticsIDs;
    // With isPurchased false nothing is sent, so only gaining a car is reported.
    if (event.isPurchased)
        RezoAnalytics::LogEvent("Unlock_Car", {
            {"ID", event.id}, NameOfCar(event.id), coinsBefore, carsUnlocked, racesPlayed, racesWon,
            {"Launches_To_First_Unlock_Car", StatisticsTiers::launchesToFirstCarUnlockAsTier()}, daysSinceFirstLaunch, chapter, stageName});
}

void OnCarColorChanged(const CustomizationCarColorChangedEvent& event)
{
    using namespace RezoAnalyticsIDs;
    RezoAnalytics::LogEvent("Unlock_Customization_Item_Color", {
        {"ID", event.color}, NameOfCar(event.carId), carsUnlocked, coinsBefore, goldsBefore, racesPlayed, racesWon, purchasesSuccessful,
        daysSinceFirstLaunch, {"Launches_To_First_Unlock_Customization", StatisticsTiers::launchesToFirstCustomizationAsTier()}});
}

void OnUpgradeInstalled(const UpgradeInstalledEvent& event)
{
    using namespace RezoAnalyticsIDs;
    using enum UpgradeName;
    // The left side is the parameter name in the report. A kind missing from this table is not
    // reported.
    constexpr std::pair<const char*, UpgradeName> kinds[] = {
        {"ECU_Level", Ecu}, {"Piston_Level", PistonBlock}, {"Exhaust_Level", Exhaust}, {"Crankshaft_Level", Crankshaft},
        {"Differential_Level", Differential}, {"Dampers_Level", Dampers}, {"Gearbox_Level", Gearbox}, {"Antiroll_Level", AntiRoll},
        {"Wheels_Level", Wheels},
    };
    AnalyticsParameters levels{NameOfCar(event.carId)};
    // The whole table goes out after one part is installed, not just that part. Level 3 reads 3/5,
    // where the 5 is fixed text and does not follow the data.
    for (const auto& [key, kind] : kinds)
        levels.emplace_back(key, fmt::format("{}/5", Economy::GetInstalledUpgradeLevel(event.carId, kind)));
    RezoAnalytics::LogEvent("Car_Upgrade", levels);
    RezoAnalytics::LogEvent("Car_Upgrade_Add", {
        NameOfCar(event.carId), racesPlayed, {"Launches_To_First_Unlock_Upgrade", StatisticsTiers::launchesToFirstUpgradeAsTier()},
        stageName, stageType, stageMode});
}
}

template<class Event>
void AnalyticsListener::Hear(void (*send)(const Event&))
{
    // The parameter is a plain function pointer, so a lambda passed to Hear must capture nothing.
    // Generic lambdas need the Event named explicitly, because it cannot be deduced from them;
    // named functions do not.
    m_subscriptions += GlobalEventSystem<Event>::Subscribe([this, send](const Event& event) { send(event); });
}

void AnalyticsListener::Awake()
{
    Hear(OnShopEntered);
    Hear<PurchaseRequestedEvent>([](auto& event) { SendPurchase("Purchase_Request", event.info); });
    Hear(OnPurchaseSuccessful);
    Hear<PurchaseFailedEvent>([](auto& event) { SendPurchase("Purchase_Fail", event.info); });
    // Both VIP events must carry a delivery, as it is dereferenced without a test.
    Hear<VIPBoughtEvent>([](auto& vip) { RezoAnalyticsEventHandler::OnVIPBought(*vip.delivery, ToString(vip.type)); });
    Hear<VIPBonusEvent>([](auto& vip) { RezoAnalyticsEventHandler::OnVIPBonus(*vip.delivery, vip.specialRaceType); });
    Hear(OnCarPurchasedChange);
    Hear(OnCarColorChanged);
    Hear(OnUpgradeInstalled);
    Hear<FreeRaceEndedEvent>([](auto& race) { RezoAnalyticsEventHandler::OnFreeRaceEnd(race.raceId, race.buyAttempts, race.isWin); });
    Hear<TutorialStartEvent>([](auto& lesson) { RezoAnalytics::LogEvent("Tutorial_Start", {{"ID", lesson.name}}); });
    Hear<TutorialFinishEvent>([](auto& lesson) { RezoAnalytics::LogEvent("Tutorial_Finish", {{"ID", lesson.name}}); });
    Hear<IntroStageResultEvent>([](auto& race) { RezoAnalytics::LogEvent("Tutorial_Intro_Stage", {{"Result", ToString(race.result)}}); });

    // These two are signals of the manager itself, so they bypass Hear, but their subscriptions
    // are kept with the others.
    AdsManager& ads = Service<AdsManager>();
    m_subscriptions += ads.ShowRewardedAdEvent.Subscribe([](auto found) { SendRewardedAd("Rewarded_Ad_Click", ToString(found)); });
    m_subscriptions += ads.RewardedAdResultEvent.Subscribe([](auto end) { SendRewardedAd("Rewarded_Ad_Result", ToString(end)); });
}

void AnalyticsListener::Start()
{
    RezoAnalytics::LogEvent("Launch");
    SendGameInfoData();
    SendQualitySettings();
    AwaitServer();
}

Task AnalyticsListener::AwaitServer()
{
    // Looks once a second, without a limit, so a session that stays offline sends no ConfigServer
    // report. If the connection is already there, the loop is skipped.
    while (!Protocol::GetProtocol().IsOnline())
        co_await RealSeconds(1);
    SendConnectedConfigServer();
}
