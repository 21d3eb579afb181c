#pragma once
// Rewards and what they are made of, loot containers, player levels and ways to VIP.
#include "data/Database.h"
#include "foundation/IndexGenerator.h"
#include <optional>
#include <span>

struct InventoryItem;
struct RestReward;

struct DropCoins
{
    int amount = 0;

    DropCoins operator-(DropCoins other) const { return {amount - other.amount}; }
};

struct DropGold
{
    int amount = 0;

    DropGold operator-(DropGold other) const { return {amount - other.amount}; }
};

struct DropExperience
{
    int amount = 0;

    DropExperience operator-(DropExperience other) const { return {amount - other.amount}; }
};

struct DropItem
{
    std::string stringId;                  // of an inventory item, or a random one that is drawn when granted
    int count = 1;

    bool isEmpty() const { return stringId.empty() || count < 1; }
    std::string ToString() const;          // spare: data/spare/Records.cpp
};

struct DropItems
{
    std::vector<DropItem> items;

    bool isEmpty() const { return items.empty(); }
    const DropItem* FindFirstWithStringIdPrefix(std::string_view prefix) const;   // anywhere in the id
    const DropItem* FindFirstCarDrawings() const { return FindFirstWithStringIdPrefix("car_drawing_"); }
    std::string ToString() const;

    // Spare
    const DropItem* FindFirstCarPart() const { return FindFirstWithStringIdPrefix("car_part_"); }
};

// Coins, gold, experience and items. A copy is all its own: changing it leaves the tables alone.
struct DropReward
{
    DropGold dropGold;
    DropCoins dropCoins;
    DropExperience dropExperience;
    DropItems dropItems;
    float m_farmingRatio = 1;              // scales coins and gold as they are read; not stored
    bool m_isFirstTry = true;              // not stored

    static const DropReward Empty;
    static DropReward Create(int soft, int hard, int experience, std::vector<DropItem> items);
    static DropReward Create(const RestReward* restReward, bool useVipBonus);

    void Init(int coins, int gold, int experience);      // and no items; the ratio and the try stay
    int actualCoins() const;
    int actualGold() const;
    int actualExperience() const { return dropExperience.amount; }
    bool isFirstTry() const { return m_isFirstTry; }
    bool IsEmpty() const;
    bool HasAnyDrop(std::span<const std::string> stringIds) const;
    std::vector<std::shared_ptr<InventoryItem>> GetInventoryItems(bool isPreview) const;   // a preview leaves random items undrawn

    void SetCoins(int value) { dropCoins.amount = value; }
    void SetGold(int value) { dropGold.amount = value; }
    void SetExperience(int value) { dropExperience.amount = value; }
    void SetFarmingRatio(float ratio) { m_farmingRatio = ratio; }
    void SetFirstTry(bool isFirstTry);                   // a later try earns money only
    void SetSoftRewardOnly(float softRewardRatio);       // a part of the coins, rounded up to 50
    void RoundUpCoins(int step);
    std::string ToString() const;

    // Spare: spare/Records.cpp
    void Add(const DropReward& addedReward);             // equal items are counted together
};

// Containers

namespace DB                               // the engine has a ContainerType too
{
enum class ContainerType : int
{
    None, Paper, Wooden, Rare, Silver, Gold, Unique, Silver2, Gold2,
    New10Wooden = 10, New11Silver, New12Gold, New13Unique,
};
}

struct GeneratorCell                       // gives one of its items when the container is opened
{
    std::vector<GenItem> items;

    int CalcIndexCount() const;            // draws until the bag is empty
    float CalcChance(int indexItem) const; // per cent
};

struct ContainerMetaVask : DbItem
{
    std::string stringId;
    std::string name;
    std::string description;
    bool isVisible = true;
    DB::ContainerType type = DB::ContainerType::None;
    std::vector<GeneratorCell> cellGenerators;

    const std::string& Label() const { return stringId; }
};

// Player levels

struct PlayerLevelMetaVask : DbItem
{
    std::string name;
    int requiredExp = 0;

    bool operator<(const PlayerLevelMetaVask& other) const { return requiredExp < other.requiredExp; }
};

struct PlayerLevelUpDropMetaVask : DbItem  // its id is the level that was reached
{
    std::string name;
    DropReward dropReward;
};

// VIP

enum class VIPReasonForAdding : int
{
    Removed_BuyForScores, DriftSeconds, FirstRealBuy, ChaptersComplete, WinsSpecRaces,
    WinsSpecRacesNoBoosters, WinsSpecRacesFirstAttempt, BuyForHard, BuyForReal,
};

struct VIPDeliveryMetaVask : DbItem        // one way of being granted VIP
{
    int level = 1;                         // VIPLevelsMetaVask
    int durationDays = 0, durationSeconds = 0;
    bool permanent = false;
    VIPReasonForAdding reason = VIPReasonForAdding::Removed_BuyForScores;
    int price = 0;                         // how much of the reason it takes: wins, chapters, gold
    int shopItemId = 0;

    std::string Label() const { return std::to_string(level); }
};

struct GameStoryReward                     // for listening to a dialog
{
    int hard = 0, soft = 0, experience = 0;
    int hiddenUnlockCarId = -1;            // delivered at once
    std::string carPresetName;             // CarPresetsMetaVask that this car comes with

    bool IsEssential() const { return hard > 0 || soft > 0 || experience > 0; }
};
