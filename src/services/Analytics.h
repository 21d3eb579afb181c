#pragma once
// Tells the analytics what the player does (docs/services.md). Call it where the thing has happened; in a game that has no
// analytics, like a race from the command line, nothing comes of it. What goes out on the event bus is heard by AnalyticsListener.
#include <string>
#include <vector>

struct AnalyticsParameter;
struct InputControlProfile;
struct StoreItemMetaVask;
struct VIPDeliveryMetaVask;
enum class AccelerationType : int;
enum class CostType : int;
enum class RaceType : int;
enum class StageType : int;
enum class SteeringType : int;

struct TimedEventFigures                               // of the event as the server has just returned it
{
    int id = 0;
    int soft = 0, hard = 0;
    int currentDay = 0, currentDayStage = 0;
    int progress = 0;                                  // per cent
};

struct RezoAnalyticsEventHandler
{
    // Races: RaceAnalytics.cpp
    static void OnRaceStart();
    static void OnRaceEnd();                           // once its result is committed
    static void OnRaceRestart();                       // from the pause
    static void OnRaceRetry();                         // from the result
    static void OnFreeRaceResult(int order, int progressValue, int progressMax, bool isNewRecord);     // after OnRaceEnd
    static void OnFreeRaceEnd(const std::string& raceId, int buyAttempts, bool isWin);
    static void OnFreeRideEnd(float distance);         // km, of all rides on that road
    static void SendDifficultyCompensatorWinState(StageType stageType, float factor);

    // Timed events: RaceAnalytics.cpp. `stageId` counts within the event, `stageMetaId` is that of the stage's record.
    static void TimedEvent_Started(const TimedEventFigures& event);
    static void TimedEvent_Ended(const TimedEventFigures& event);
    static void TimedEvent_HardExchange(const TimedEventFigures& event, int hard);
    static void TimedEvent_RaceSkip(const TimedEventFigures& event, int stageId, int stageMetaId);
    static void TimedEvent_RaceStart(const TimedEventFigures& event, int stageId, int stageMetaId, int attempts);
    static void TimedEvent_RaceEnd(const TimedEventFigures& event, int stageId, int stageMetaId, bool success);
    static void TimedEvent_RaceCancel(const TimedEventFigures& event, int stageId, int stageMetaId);
    static void TimedEvent_DayLockedTimerSkipped(const TimedEventFigures& event);

    // Items and cars: from here on MenuAnalytics.cpp
    static void SendGachaContainerUsed(const std::string& stringId, int count);
    static void SendGachaInventoryAdd(const std::string& stringId, int count);
    static void SendGachaInventoryRemove(const std::string& stringId, int count);
    static void OnCarBodyKitPurchased(const std::string& bodyKit);                     // both by the names of their makers
    static void OnCarBodyPartPurchased(const std::string& bodyKit, const std::string& bodyPart);

    // The shop. Without an item nothing is sent.
    static void OnSpecialPurchaseRequested(const StoreItemMetaVask* storeItem);
    static void OnSpecialPurchaseSuccessful(const StoreItemMetaVask* storeItem);
    static void OnSubscriptionPurchaseRequested(const StoreItemMetaVask* storeItem);
    static void OnSubscriptionPurchaseSuccessful(const StoreItemMetaVask* storeItem);
    static void OnInstantUpgradeSuccess(int carId, int upgradeLevel);
    static void OnFuelBonus(CostType paidWith);
    static void OnVIPBought(const VIPDeliveryMetaVask& delivery, const std::string& boughtType);       // "Points", "Hard" or "Real"
    static void OnVIPBonus(const VIPDeliveryMetaVask& delivery, RaceType raceType);
    static void SendOpenLinkEvent(const std::string& url, const std::string& reason = {});
    static void SendCrossPromoEvent(const std::string& gameName, const std::string& reason);
    static void SendPriceParseError(const std::string& price);

    // Controls
    static void SendControllerInputProfile(const InputControlProfile& profile);        // when the settings close with another one
    static void OnTutorialSteeringTypeSelected(SteeringType steeringType);
    static void OnTutorialInputSchemeSelected(AccelerationType accelerationType);

    // Spare: spare/Analytics.cpp
    static std::vector<AnalyticsParameter> OnDoubleRewardButtonClick(int coinsOffer, int goldsOffer);      // sends nothing
};
