#pragma once
// Races cost fuel. It comes back one unit in each period, on a named timer, so also while the game is closed.
#include "economy/fuel/FuelStateSaveData.h"
#include "engine/Object.h"

struct StoreItemMetaVask;
enum class CostType : int;
enum class FuelBonusType : int;
enum class RaceType : int;

class FuelServiceBase : public Component               // also for the tickets of a timed event
{
public:
    Signal<int, int> CountChangedEvent;                // units held, and the maximum
    Signal<int64_t> NextTimeLeftChangedEvent;          // seconds until the next unit; once a second while it is not full
    float fuelUpdatePeriod = 1;                        // real seconds between two looks at the timer

    int currentFuel() const { return m_state->GetCurrentFuel(); }
    int maxFuel() const { return m_state->GetMaxFuel(); }
    bool isFuelFull() const { return m_state->IsFuelFull(); }
    int remainingFuel() const { return m_state->remainingFuel(); }
    virtual bool isFreeFuel() const = 0;
    int GetFuelAddPeriodInSeconds() const { return std::max(m_restoreFuelSeconds, 1); }
    virtual int64_t remainingTimeToRestoreNextFuel() const;    // both in seconds
    int64_t remainingTimeToRestoreFuelToMax() const;

    void ChangeFuel(int fuelDelta, bool clampMax = false);     // does nothing while fuel is free
    void SetFuelFull() { ChangeFuel(remainingFuel()); }
    void RestoreFullFuel();                            // also while fuel is free
    void UpgradeMaxFuel(int amount);                   // and fills up
    void SendChangedEvent() { CountChangedEvent.Raise(currentFuel(), maxFuel()); }

    void Update() override;

protected:
    void Init(IFuelSaveData& state, std::string timerName, int restoreFuelSeconds);
    virtual void OnRegenerated() {}

private:
    void Regenerate();
    void KeepTimerWhileNotFull();

    IFuelSaveData* m_state = nullptr;
    std::string m_timerName;
    int m_restoreFuelSeconds = 0;                      // for one unit
    double m_nextLook = 0;                             // real time
    Subscription m_profileReplaced;
};

enum class RefuelRefusal { None, Full, FreeFuel, NoFuelItem };

class FuelService : public FuelServiceBase
{
public:
    Signal<FuelBonusType, CostType> GettingFuelBonusesEvent;

    static int GetFuelForRace(RaceType raceType);      // units that one start takes

    // The start of a race takes them, its loading may still fail or be killed. If no race began, the map gives them back.
    void PayForRace(int units);
    void ReturnPaidForRace();
    static void OnRaceBegan();

    bool isFreeFuel() const override;
    void AddStoreItems(const StoreItemMetaVask& item); // for the shop, once it is paid

    // One "fuel" item of the inventory into the tank.
    RefuelRefusal CheckRestoreFuelFromInventory() const;
    RefuelRefusal RestoreFuelFromInventory();

private:
    void Awake() override;

    Subscription m_stateEntered;
};
