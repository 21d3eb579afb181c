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
    int maxFuel = std::min(GetDefaultMaxFuel(), GetBuiltInMaxFuel());  // of the player's own tank
    int paidForRace = 0;                               // taken for one that has not begun yet

    static int GetDefaultMaxFuel();
    static int GetBuiltInMaxFuel();
    int GetCurrentFuel() const override { return currentFuel; }
    int GetMaxFuel() const override;                   // larger on a server that gives everybody more
    void AddFuel(int amount, bool clampMax) override;
    void UpgradeFuelMax(int amount) override;
    void SetFuel(int fuel);
    void OnLoad(SaveDataManager& profile) override;
};
