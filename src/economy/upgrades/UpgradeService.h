#pragma once
// Everything about the parts of the player's cars. A part is bought (UpgradePurchase.h), a mechanic works on it while a named
// timer runs, also with the game closed, and then it is installed:
//
//     Unlocked -> InProcess -> Processed -> Installed, and the next level is Unlocked
//
// Cars, prices and times are those of the current game space. Mechanics and their timers always belong to the main game.
#include "economy/upgrades/CarUpgrades.h"
#include "economy/upgrades/UpgradeServiceMain.h"
#include "engine/Object.h"

class PlayerCar;
struct CarMechanicSaveData;
struct PlayerCarsSaveData;
struct VIPLevelsMetaVask;
enum class GameSpaceType : int;

struct CarSpecs                                        // as the garage shows them
{
    int carId = 0;
    float topSpeed = 0;                                // km/h, a whole number
    float accel100 = 0;                                // seconds from 0 to 100 km/h
    float horsePower = 0;
    float sideAccel = 0;                               // g
    int rating = 0;

    // Spare: spare/Upgrades.cpp
    std::string ToString() const;
};

struct MechanicsUsage                                  // of those that the player owns
{
    int free = 0, used = 0;

    int total() const { return free + used; }
};

class UpgradeService : public Component
{
public:
    static constexpr int MAX_UPGRADE_LEVEL = 5, CEILING_VALUE = 50, ALL_CARS = -1;

    Signal<int, UpgradeName, int> UpgradeStartedEvent, UpgradeProcessedEvent;          // car, kind, level
    Signal<int, UpgradeName, int> UpgradeInstalledEvent, UpgradeCollectedEvent;
    Signal<int> PresetsInstalledEvent;                 // car
    Signal<PlayerCar&> ApplyCarUpgradesEvent;
    Signal<float> UpgradeTimerChangeEvent;             // seconds since the last one; not during a race

    // Game spaces

    UpgradeServiceMain main;
    IUpgradeService* timedEvent = nullptr;             // set by whoever runs timed events

    IUpgradeService& Get(GameSpaceType space);
    IUpgradeService& current();
    std::span<const UpgradeName> currentlyAvailableUpgrades() { return current().currentlyAvailableUpgrades(); }

    // Where a car stands: UpgradeSteps.cpp

    CarUpgradeState GetUpgradeState(int carId, UpgradeName kind, int level) { return Table(carId).GetUpgradeState(kind, level); }
    bool IsUpgradeState(int carId, UpgradeName kind, int level, CarUpgradeState state) { return GetUpgradeState(carId, kind, level) == state; }
    CarServiceUpgradeInfo GetCurrentUpgrade(int carId, UpgradeName kind) { return Table(carId).GetCurrentUpgrade(kind); }
    std::optional<CarServiceUpgradeInfo> GetUpgradeInProcess(int carId, UpgradeName kind);
    bool HasUpgradeInProcess(int carId, UpgradeName kind) { return GetUpgradeInProcess(carId, kind).has_value(); }
    int GetInstalledUpgradeLevel(int carId, UpgradeName kind) { return Table(carId).GetInstalledUpgradeLevel(kind); }
    bool IsUpgradeInstalled(int carId, UpgradeName kind, int level);
    float GetSetupTimer(int carId, UpgradeName kind);                  // seconds left; -1 when nothing is in process
    static float GetEstimateTime(const CarServiceUpgradeInfo& step);   // the same
    static std::string MakeTimerName(int carId, UpgradeName kind, int level);

    // Of one car or of all that the player owns; None is any kind.
    std::vector<CarServiceUpgradeInfo> GetAllUpgrades(std::optional<CarUpgradeState> state, int carId = ALL_CARS,
                                                      UpgradeName kind = UpgradeName::None);
    int GetCarUpgradesCount(std::optional<CarUpgradeState> state, int carId = ALL_CARS, UpgradeName kind = UpgradeName::None);
    bool HasAnyUpgradesInState(int carId, std::initializer_list<CarUpgradeState> states);
    bool HasAnyUpgradesProcessed(int carId) { return HasAnyUpgradesInState(carId, {CarUpgradeState::Processed}); }
    bool HasAnyUpgradesInProcess(int carId) { return HasAnyUpgradesInState(carId, {CarUpgradeState::InProcess}); }
    std::optional<CarServiceUpgradeInfo> GetNearestUpgradeInProcess(int carId = ALL_CARS, UpgradeName kind = UpgradeName::None);
    void MarkProcessedUpgradesAsSeen(int carId, bool seen);
    void MarkProcessedUpgradesAsSeenForAllCars();

    // The steps of a part that was bought, in their order. None of them asks which state it replaces, and none takes money.

    bool SetUpgradeInProcess(int carId, UpgradeName kind, int level, float setupTime);     // a mechanic begins; false: none is free
    void ForceDeliveryUpgrade(int carId, UpgradeName kind, int level);                     // he is done, and frees himself
    void SetUpgradeInstalled(int carId, UpgradeName kind, int level);                      // the player has it on his car

    void SkipTimeForUpgradeInProcess(int carId, UpgradeName kind, float seconds);

    bool UpdateUpgrades(int carId);                    // delivers what is due; whether there was any
    bool UpdateOwnedCars();
    void CheckProcess();                               // the same, and tells the player
    bool ShowProcessUpgrades(bool forcibly = false);
    void StartUpgradeTimer();
    void StopUpgradeTimer() { m_tick.Stop(); }
    void Load();                                       // after the profile was replaced

    // Parts that were not bought: gifts, presets, cheats. At once, and only on cars that the player owns

    void FastInstallUpgradeForCar(int carId, UpgradeName kind, int level);
    bool InstallUpgrade(int carId, UpgradeName kind, int level);       // whether the level rose; neither saved nor told to anyone
    void InstallAllUpgradeForCar(int carId);
    void UninstallAllUpgradeForCar(int carId);
    void SetupPreset(int carId, std::string_view presetsName, bool useBest, bool save);    // useBest: no level is lowered
    void SetupPreset(int carId, const CarPresetsMetaVask& preset, bool useBest, bool save);
    void SaveCarUpgrades(int carId);

    // Prices and times: UpgradePrices.cpp

    static const IUpgrade* GetUpgradeByLevel(UpgradeName kind, int level);
    static std::vector<const IUpgrade*> GetAllUpgradesFromDB(UpgradeName kind);
    int GetUpgradeCost(UpgradeName kind, int level, int carId) { return GetUpgradeCost(GetUpgradeByLevel(kind, level), carId); }
    int GetUpgradeCost(const IUpgrade* row, int carId);                // coins
    int GetUpgradeCost(GameSpaceType space, const IUpgrade* row, int carId);
    int GetAllUpgradesCost(int carId);                                 // of all that is installed or under way
    int GetSkipCost(int carId, UpgradeName kind, int level);           // gold
    int CalculateSkipCost(float seconds) { return current().CalculateSkipCost(seconds); }
    int GetActualSetupTime(int seconds) { return current().GetActualSetupTime(seconds); }
    static float currentTimerFactor();                                 // of VIP or subscription
    void SkipTimeForUpgradeWithAD(int carId, UpgradeName kind, int level);

    // Mechanics: Mechanics.cpp

    static const std::vector<CarMechanicMetaVask>& allMechanics();
    static const CarMechanicMetaVask* FindMechanicFromStoreItem(const StoreItemMetaVask& storeItem);
    static bool IsOwnedMechanic(const CarMechanicData* slot);
    bool IsMechanicOwned(int mechanicId);
    MechanicsUsage GetMechanicsUsageInfo();
    bool HasFreeMechanics() { return GetMechanicsUsageInfo().free > 0; }
    std::optional<CarServiceUpgradeInfo> FindMechanicUpgrade(int mechanicId);
    bool TryPurchaseMechanic(const StoreItemMetaVask& storeItem);      // for the shop, once it is paid
    MechanicsUsage CheckMechanics();                                   // frees those whose part is no longer in process
    void TryFreeMechanics();                                           // and tells everyone
    void FreeAllMechanicsByCar(int carId);
    void SendMechanicsCountChangedEvent();

    // What the parts do to a car: CarSpecs.cpp

    void ApplyCarUpgrades(PlayerCar& car);
    static void UpgradeCarToSpecificLevelOnce(PlayerCar& car, int level);
    static void SetupPresetToPlayerCar(PlayerCar& car, std::string_view presetName);       // for one race; nothing is saved
    CarSpecs GetCarSpecs(const PlayerCar* car, std::optional<int> carId, bool forceCalcRating = false);    // no id, no rating
    CarSpecs GetSelectedCarCurrentSpecs(const PlayerCar* car, std::optional<int> carId);   // as before the last preview

    // The car on the garage's floor tries a part on until ResetPreview. What is saved never changes.
    CarSpecs UpdateCarSpecsForPreview(int carId, UpgradeName kind, int level);
    void ResetPreview();
    CarSpecs UpdateCarSpecsFullForPreview(int carId, int level);       // every kind at that level or better; only measures

    static int GetBaseCarRating(int carId);
    int GetUpgradeRating(UpgradeName kind, int level);                 // of all levels up to that one
    int CalcOveralCarRating(int carId);                                // with the part that is tried on
    int GetOveralCarRating(int carId, bool forceCalcRating = false);
    int GetMaxUpgradeRating();
    int GetMaxCarRating(int carId) { return GetBaseCarRating(carId) + GetMaxUpgradeRating(); }
    int GetOverallOwnedCarsRatingFromSave(const PlayerCarsSaveData& cars);

    // Spare: spare/Upgrades.cpp
    int GetUpgradeProgress(int carId, UpgradeName kind);               // 0 to 5; 0 for a car or kind that is not on offer
    bool HasNotSeenProcessedUpgrades(int carId);
    bool SetUpgradeState(int carId, UpgradeName kind, int level, CarUpgradeState state, float setupTime = 0);
    const IUpgrade* GetLastInstalledUpgrade(int carId, UpgradeName kind);
    static void FreeMechanic(int mechanicId);                          // neither saves nor tells

private:
    struct Preview
    {
        int carId;
        UpgradeName kind;
        int level;
    };

    void Awake() override;
    void OnVIPChanged(const VIPLevelsMetaVask* newLevel, const VIPLevelsMetaVask* oldLevel);
    Task Tick();
    Task ShowProcessUpgradesSoon();

    void GiveParts(int carId, const CarPresetsMetaVask& preset, bool useBest);
    CarUpgrades& Table(int carId);
    void Write(int carId, UpgradeName kind, int level, CarUpgradeState state, float setupTime = 0);
    std::vector<int> CarsMeantBy(int carId);
    int LevelWithPreview(int carId, UpgradeName kind);
    int RatingAt(int carId, const std::function<int(UpgradeName)>& levelOf);

    static CarMechanicSaveData& Mechanics();
    void PrepareMechanicsSaveData();
    bool TryUseMechanic(int carId, UpgradeName kind, int level);

    Task m_tick;
    std::optional<Preview> m_preview;
    std::optional<CarSpecs> m_currentCarSpecs;
    Subscriptions m_subscriptions;
};
