#pragma once
// Advantages for one race. They are selected and paid before it, become active when it is built, and end on the world map. What is
// selected without a race to follow is given back there, also when the game was closed or killed meanwhile.
#include "core/SaveData.h"
#include "data/records/EconomyRecords.h"
#include "engine/Object.h"

class PlayerCar;
enum class StageType : int;

enum class BoosterPayment : int { None, GoldCost, FreeInventory, FreeVIP, FreeSubscription };
enum class BoosterRefusal { None, Selected, SameKindSelected, NotEnoughHard, NoneForFree };

struct SelectedBooster
{
    BoosterType type = BoosterType::None;
    BoosterPayment payment = BoosterPayment::None;
    int goldCost = 0;                                  // of that day's table
};

struct BoostersSaveData : SaveDataBase
{
    std::vector<SelectedBooster> selected;             // for the next race
};

class BoostersManager : public Component
{
public:
    using Boosters = std::vector<const BoosterMetaVask*>;

    Signal<> SelectionChangedEvent;

    // Before the race
    static std::array<const BoosterMetaVask*, 3> GetOffer(StageType stageType);        // null where the table has no such row
    static bool IsNitroRecovery(BoosterType type) { return type == BoosterType::NitroRecovery || type == BoosterType::NitroRecovery2; }
    static bool isFreeBoosters();                      // by subscription
    static int GetFreeCount(const BoosterMetaVask& booster);           // without a subscription

    BoosterRefusal CheckBuy(const BoosterMetaVask& booster) const;     // for gold
    BoosterRefusal Buy(const BoosterMetaVask& booster);
    BoosterRefusal CheckTakeForFree(const BoosterMetaVask& booster) const;
    BoosterRefusal TakeForFree(const BoosterMetaVask& booster);
    void Cancel(const BoosterMetaVask& booster);       // gives back what it was paid with
    void ReturnAllSelectedBoosters();

    // Neither takes money nor gives any back; `payment` says what was taken.
    void SelectBooster(const BoosterMetaVask& booster, bool isSelected, BoosterPayment payment = BoosterPayment::None);
    Boosters selectedBoosters() const;
    bool IsBoosterPresentAsCurrent(const BoosterMetaVask& booster) const;
    bool IsBoosterPresentAsCurrent(BoosterType type) const;            // the two nitro kinds count as one
    std::vector<BoosterType> GetCurrentSelectedBoostersTypes() const;
    void ClearSelectedBoosters();

    // In the race. A race outside the game has no manager, and so no boosters.
    static void SwitchSelectedBoostersToActive();
    static void ApplyBoostersIfAny(PlayerCar& player); // the kinds that act on the car; the others are the race modes' to ask for
    static Boosters activeBoosters();
    static bool HasActiveBoosters() { return !activeBoosters().empty(); }
    static const BoosterMetaVask* GetActiveBoosterIfAny(BoosterType type);
    static std::vector<BoosterType> GetCurrentActiveBoostersTypes();
    void ClearActiveBoosters() { m_active.clear(); }
    void Reset();

private:
    void Awake() override;
    BoosterRefusal CheckSlot(const BoosterMetaVask& booster) const;

    Boosters m_active;
    Subscription m_stateEntered;
};
