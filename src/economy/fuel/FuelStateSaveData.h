#pragma once
#include "core/SaveData.h"

struct IFuelSaveData                                   // of the tank, or of an event's tickets
{
    virtual ~IFuelSaveData() = default;
    virtual int GetCurrentFuel() const = 0;
    virtual int GetMaxFuel() const = 0;
    virtual void AddFuel(int amount, bool clampMax) = 0;       // below 0 takes; both save
    virtual void UpgradeFuelMax(int amount) = 0;

    bool IsFuelFull() const { return GetCurrentFuel() >= GetMaxFuel(); }
    int remainingFuel() const { return IsFuelFull() ? 0 : GetMaxFuel() - GetCurrentFuel(); }   // units until it is full
};

struct FuelStateSaveData : SaveDataBase, IFuelSaveData
{
    int currentFuel = GetDefaultMaxFuel();             // bought fuel may exceed maxFuel, up to the tuning's maxAllowedCurFuel
    int maxFuel = savedStandard;                       // with what was bought, as if the standard tank had the size below
    int paidForRace = 0;                               // taken for one that has not begun yet

    static constexpr int savedStandard = 10;           // never changes; the tuning's initialFuelMaxSize may
    static int GetDefaultMaxFuel();
    int GetCurrentFuel() const override { return currentFuel; }
    int GetMaxFuel() const override;                   // the standard tank of today's tuning, and what was bought
    void AddFuel(int amount, bool clampMax) override;
    void UpgradeFuelMax(int amount) override;
    void SetFuel(int fuel);
    void OnLoad(SaveDataManager& profile) override;
};
