#pragma once
// What the player can hold besides cars and money. Coins and gold travel as items too, so that one list carries a whole reward.
// InventoryUtils::Create makes the right class for an id.
#include "data/records/EconomyRecords.h"
#include "data/records/UpgradeRecords.h"
#include "economy/Amounts.h"
#include <memory>

struct InventoryItem
{
    static constexpr int FALLBACK_SOFT = 1250;         // coins from a container that gave nothing else

    InventoryItemType type = InventoryItemType::None;
    std::string stringId;
    bool seen = false;                                 // in the inventory screen
    int count = 1;                                     // never below 0

    InventoryItem() = default;
    InventoryItem(std::string id, int amount);         // of the kind that the inventory table gives that id
    InventoryItem(InventoryItemType kind, int amount); // for Soft and Hard
    virtual ~InventoryItem() = default;

    virtual std::string GetIcon() const;               // for ResourcesUtils::GetInventoryItemIcon
    virtual std::string GetName() const { return {}; } // both in the player's language
    virtual std::string GetDescription() const { return {}; }

    void Add(int amount) { count = AddAmounts(count, amount); }
    void Remove(int amount) { count = ClampAmount(int64_t(count) - amount); }
    bool IsOver() const { return count < 1; }
    bool IsEnough(int target) const { return target <= count; }

    void SetGachaChance(float percent) { m_gachaChance = std::min(percent, 100.f); }   // on a container's preview; not saved
    float GetGachaCance() const { return m_gachaChance; }

    // Spare: spare/Items.cpp
    std::string GetLocalizedShortDescription(int amount = -1) const;   // "FUEL x3"; below 0: its own count
    void Replace(const InventoryItem& item);
    bool RemoveAndGetIsOver(int amount);
    std::string ToString() const;

protected:
    InventoryItem(InventoryItemType kind, std::string id, int amount) : type(kind), stringId(std::move(id)), count(ClampAmount(amount)) {}

private:
    float m_gachaChance = 0;
};

using InventoryItemPtr = std::shared_ptr<InventoryItem>;
using InventoryItems = std::vector<InventoryItemPtr>;

struct InventoryItemBooster : InventoryItem
{
    BoosterType boosterType;
    bool isRandom;

    explicit InventoryItemBooster(const std::string& id = {}, int amount = 1);
    std::string GetName() const override;
    std::string GetDescription() const override;

    // Spare: spare/Items.cpp
    void GenerateIfRandom();
};

struct InventoryItemCarDrawing : InventoryItem
{
    int carId;                                         // -1: its id has no number

    explicit InventoryItemCarDrawing(const std::string& id = {}, int amount = 1);
    std::string GetName() const override;
    std::string GetDescription() const override;
};

struct InventoryItemCarPart : InventoryItem            // only in older profiles
{
    UpgradeName upgradeType;
    int upgradeLevel;
    bool isRandom;

    explicit InventoryItemCarPart(const std::string& id = {}, int amount = 1);
    std::string GetIcon() const override;
    std::string GetName() const override;
    std::string GetDescription() const override;

    // Spare: spare/Items.cpp
    void GenerateIfRandom();
};

struct InventoryItemContainer : InventoryItem
{
    DB::ContainerType containerType;

    explicit InventoryItemContainer(const std::string& id = {}, int amount = 1);
    std::string GetIcon() const override;
    std::string GetName() const override;
    std::string GetDescription() const override;

    // Spare: spare/Items.cpp
    void SilentOpenAll() const;                        // all of its id that are held
};

struct InventoryItemFuel : InventoryItem
{
    explicit InventoryItemFuel(const std::string& id = {}, int amount = 1) : InventoryItem(InventoryItemType::Fuel, id, amount) {}
    std::string GetName() const override;
    std::string GetDescription() const override;
};
