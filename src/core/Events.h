/*
 * Declares plain records that are filled by the raiser and read by the listeners, with almost no
 * behaviour of their own. Small values and strings travel inside the record, while larger game
 * objects are only pointed to, which lets this header do without their definitions. The exception
 * is the record for an incoming profile, whose helpers let a listener work on the saved data of
 * both profiles before the exchange.
 */
#pragma once
// Everything that is announced on the global event bus. The record's type is the channel.
// What a record points to belongs to the raiser and is only good during the call.
#include "core/GlobalEventSystem.h"
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <typeindex>

// The records hold these types only by pointer, so a declaration is enough here. A listener that
// reads through such a pointer has to include the type's own header.
class CopCar;
class GameNotifyEvent;
class IRaceMetaWrapper;
class RacerCar;
class TimedEvent;
struct CarSpecs;
struct DriftData;
struct DropReward;
struct InputControlProfile;
struct InputDevice;
struct ISaveData;
struct RestMpSubLeagueConfig;
struct StoreItemMetaVask;
struct SubscriptionAdvantages;
struct TimedEventWrapper;
struct TrickInfo;
struct UpgradeMetaVask;
// These enums are stored by value, which needs their size; the fixed underlying type supplies it
// without the list of values. The full definition must name the same underlying type, uint8_t for
// DeviceChange and int for the others, or it will not compile.
enum class CarDroppedOutType : int;
enum class DeviceChange : uint8_t;
enum class IntroStageResult : int;
enum class SellerShowingType : int;
enum class ShopEnteredReasonType : int;
enum class SocialNetworkType : int;
enum class StageResultType : int;
enum class StoreItemType : int;
enum class SyncState : int;
enum class TimeChangeReason : int;
enum class TimeSpeedReason : int;
enum class TutorialKeys : int;
enum class TutorialsSkipType : int;
enum class UpgradeName : int;

// Devices, states and screens

struct HardwareChanged { const InputDevice* device; DeviceChange change; };
struct InputSchemeChangeEvent { const InputControlProfile* currentProfile; };
struct UiGoBackAvailabilityChangedEvent { bool canGoBack; };
struct UiPreBackEvent { bool canGoBack; };
struct UiTopContextChangedEvent {};
struct EnterToWorldMapRootEvent {};
struct ExitFromWorldMapEvent {};
struct GamePausedEvent { bool isPaused; };
// A pointer, because type_info cannot be copied. Compare the objects, as in *stateType ==
// typeid(SomeState), and not the addresses, since one type is not promised a single address.
struct GameStateViewReadyEvent { const std::type_info* stateType; };
struct GarageEnteredEvent {};
struct GarageExitEvent {};
struct GarageLoadedEvent {};
struct GarageCarCreatedEvent {};
struct ResetAllEvent {};

// The race

struct BeforeRaceStartedEvent {};
struct CountdownEndsEvent {};
struct RaceStartedEvent {};
struct RaceEndedEvent {};
struct AfterRaceFinishedEvent {};
struct StageSelectedEvent { IRaceMetaWrapper* stageMeta; };
struct StageStartedEvent { IRaceMetaWrapper* stageMeta; };
// Unlike the two records above, this one holds only values, so a listener may store it and use it
// after the call.
struct StageCompletedEvent { int stageId; StageResultType result; };
struct FreeRaceEndedEvent { std::string raceId; int buyAttempts; bool isWin; };
// The pointer is not const, so a listener can act on the car during the call. To remember the
// result for later, copy isPlayerCar and position and not the pointer.
struct RacerCarDroppedOutEvent { RacerCar* racerCar; bool isPlayerCar; int position; };
struct ViolatorCarDroppedOutEvent { RacerCar* racerCar; CarDroppedOutType carDroppedOutType; };
struct CopActivatedEvent { bool isActivated; CopCar* copCar; };
struct AllCopsDeactivatedEvent {};
struct CleanrideTouchesChangeEvent { int touchesLeft; };
struct GameTimeChangedEvent { float amountSec; TimeChangeReason reason; };
struct GameTimeSpeedChangedEvent { float newTimeScale; TimeSpeedReason reason; };
struct CameraShakeCauseHappenedEvent { float strength; };
struct SuggestRespawnToPlayerEvent { bool suggestOn; };
struct PlayerCarUpsideDownEvent { bool upsideDown; float resetProgress; };
struct PlayerCarDamagedEvent {};
struct PlayerCarTrickComboEvent { const TrickInfo* info; };
struct PlayerCarTrickCompletedEvent { const TrickInfo* info; };
struct PlayerCarTrickFailedEvent {};
struct PlayerCarBurnedNitroEvent { float burnedNitro; };
// The records of tricks point to const data: listeners can read it but not change it for those who
// hear the news after them.
struct PlayerCarDriftTrickEvent { const TrickInfo* trickInfo; const DriftData* data; };
struct PlayerCarSlipStreamTrickEvent { const TrickInfo* trickInfo; float currentFrameNitroReward; };

// Cars, upgrades and purchases

struct CarPurchasedChangeEvent { int id; bool isPurchased; int ownedCarsCount; };
struct CarSaleEvent { int id; };
struct CarCustomizationCarUpdated { int carId; };
struct CustomizationCarColorChangedEvent { int carId; std::string color; };
struct UpgradeCategoryChangedEvent { UpgradeName upgradeName; };
struct UpgradeInstalledEvent { int carId; UpgradeName upgradeName; int upgradeLevel; };
struct CarSpecsFullChangedEvent { const CarSpecs* specs; bool isPreview; };
struct CarSpecsChangedEvent { const CarSpecs* specs; const UpgradeMetaVask* upgrade; bool isMax; };
struct CarUpgradeOfferEvent { bool active; };
struct MechanicsCountChangedEvent { int freeCount; int maxCount; };
struct ShowingCarUpgradesEvent { int carId; };
struct HidingCarUpgradesEvent {};
struct ShowingSomeCostEvent { int costValue; StoreItemType storeItemType; bool availableForSale; SellerShowingType showingType; };
struct HidingSomeCostEvent {};
struct ShowingSellerBannerEvent { std::string tag; };
struct ShopEnteredEvent { ShopEnteredReasonType reason; };
// Shared by the three purchase records below, so a field added here reaches all of them. A copy of
// it still only points to the store item and does not keep that alive.
struct PurchaseInfo { const StoreItemMetaVask* storeItem; ShopEnteredReasonType reason; };
struct PurchasesNowAvailable {};
// Request, success and failure are separate types with equal contents, so a listener has to
// subscribe to each outcome it cares about.
struct PurchaseRequestedEvent { PurchaseInfo info; };
struct PurchaseSuccessfulEvent { PurchaseInfo info; };
struct PurchaseFailedEvent { PurchaseInfo info; };
struct SubscribeChangeEvent { bool value; const SubscriptionAdvantages* advantages; };
struct SubscriptionTimeChangeEvent { int64_t remainingSeconds; std::string timeAsString; };

// Campaigns, guidance, timed events and multiplayer

struct ChapterCompletedEvent { int campaignId; int chapterId; };
struct TutorialKeyCompletedEvent { TutorialKeys key; };
struct TutorialFullyCompletedEvent {};
struct TutorialStartEvent { std::string name; };
struct TutorialFinishEvent { std::string name; };
struct SkipTutorialsEvent { TutorialsSkipType when; };
struct IntroStageResultEvent { IntroStageResult result; };
struct GameNotifyEventCompletedEvent { GameNotifyEvent* currentEvent; };
struct MultiplayerLeagueUpEvent { const RestMpSubLeagueConfig* config; const DropReward* reward; };
struct TimedEventUpdatedEvent { const TimedEventWrapper* eventFullData; };
struct TimedEventResourcesSoftChangedEvent { int value; };
struct TimedEventResourcesHardChangedEvent { int value; };
struct TimedEventResourcesTicketsChangedEvent { int value; int max; };

// The profile and the server

struct ProfileGameVersionMismatch { int profileVersion; };
struct SyncStateChanged { SyncState state; };
struct SyncWithPlatformResultEvent { SyncState syncState; SocialNetworkType platform; bool result; };
struct OtherUserProfileRecievedEvent {};
struct PlayerDataHasAppliedFromServerEvent {};

struct TimeSyncCompleteEvent
{
    bool success = false;
    std::string error;
    int64_t errorResponseCode = -1;
    // Counted from the year 1, the value is far beyond 32 bits, about 63.9 billion in 2025.
    // Subtract 62135596800 to get Unix time.
    int64_t onlineSecondsUtc = -1;         // since 0001-01-01 00:00
};

// Raised just before a profile from the server replaces the one in use, so its records can still be changed.
struct PlayerDataWillBeUpdatedFromServerEvent
{
    using Records = std::map<std::type_index, ISaveData*>;
    // The maps are const but the records they point to are not: listeners cannot add or remove
    // entries, yet can change what the entries hold. Both are references, so they must not be used
    // once the raiser's maps are gone.
    const Records& curData;                // in use now
    const Records& newData;                // about to replace them

    // Lets the hearer carry values over when both profiles have the record.
    template<class T>
    void MigrateSaveData(const std::function<void(T& current, T& incoming)>& saveAction) const
    {
        T* current = Find<T>(curData);
        T* incoming = Find<T>(newData);
        // The order matters to the caller: the record in use comes first, the incoming one second.
        // To carry a value over, write it into the second, since that profile is the one that
        // stays.
        if (current && incoming)
            saveAction(*current, *incoming);
    }

    // For a record that the server's profile does not have.
    template<class T>
    void OnNullServerData(const std::function<void(T& current)>& localDataAction) const
    {
        T* current = Find<T>(curData);
        // A null entry in the server's map counts as missing too. Without a current record nothing
        // is called, as there is nothing to hand over.
        if (current && !Find<T>(newData))
            localDataAction(*current);
    }

private:
    // Searches by exactly the type T, so asking for a base class does not find a record filed
    // under a derived one. Both public helpers need T spelled out in the call, because it cannot
    // be deduced from a lambda.
    template<class T>
    static T* Find(const Records& records)
    {
        const auto found = records.find(typeid(T));
        // The cast is to a reference on purpose of its effect: a record filed under the wrong type
        // throws std::bad_cast, where a pointer cast would give null and look like a missing
        // record. It needs the full definition of ISaveData, which is only declared above.
        return found == records.end() || !found->second ? nullptr : &dynamic_cast<T&>(*found->second);
    }
};
