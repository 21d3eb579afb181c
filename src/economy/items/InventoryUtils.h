#pragma once
// Every grant names what it grants by an id: "soft", "hard", "fuel", "booster_rpm", "car_drawing_4", "container_10",
// "car_part_turbo_3". "booster_#" and "car_part_#_3" stand for a random one, which is drawn when it is granted.
#include "economy/items/InventoryItem.h"

enum class InventoryFilterType : int { All, CarParts1, CarParts2, CarParts3, CarParts4, CarParts5, CarDrawings, Boosters, Fuel };

struct InventoryIDs
{
    static constexpr const char *SOFT = "soft", *HARD = "hard", *FUEL = "fuel";
    static constexpr std::string_view CONTAINER_PREFIX = "container_", CAR_DRAWING_PREFIX = "car_drawing_",
                                      CAR_PART_PREFIX = "car_part_", CAR_PART_RND_PREFIX = "car_part_#_",
                                      BOOSTER_RND_PREFIX = "booster_#";

    static std::string GetContainerStringId(DB::ContainerType type);   // the four old types have the ids of the four new ones
    static std::string GetCarDrawingStringId(int carId);
    static std::string GetBoosterRandomStringId();                     // never the one that slows rivals down
    static std::string GetCarPartRandomStringId(int level);            // never wheels
};

struct InventoryUtils
{
    // The inventory table
    static const InventoryMetaVask* FindItem(std::string_view id);
    static InventoryItemType GetItemType(std::string_view id);         // None without a row
    static int GetRarity(std::string_view id);                         // the colour of its frame: 0, common, to 5

    // Ids. What has none gives an empty text; an id of another kind gives None or -1.
    static BoosterType GetBoosterType(std::string_view id);
    static std::string GetBoosterStringId(BoosterType type);
    static UpgradeName GetCarUpgradeType(std::string_view id);
    static std::string GetCarPartCategoryName(UpgradeName type);       // "car_part_turbo"
    static int GetCarId(std::string_view id);
    static int ExtractItem_Level(std::string_view id, int defaultLevel);
    static bool IsCartPartRandomId(std::string_view id) { return id.starts_with(InventoryIDs::CAR_PART_RND_PREFIX); }
    static bool IsBoosterRandomId(std::string_view id) { return id.starts_with(InventoryIDs::BOOSTER_RND_PREFIX); }
    static std::string GenerateRandomCarPartId(const std::string& id);
    static std::string GenerateRandomBoosterId(const std::string& id);
    static std::string GenerateRandomIfNeed(const std::string& id) { return GenerateRandomBoosterId(GenerateRandomCarPartId(id)); }
    static Color GetItemLevelColor(int level);

    // Items. Car parts are retired: for them these give null, or add nothing.
    static InventoryItemPtr Create(InventoryItemType type, const std::string& id, int count);
    static InventoryItemPtr Create(const std::string& id, int count);
    static InventoryItemPtr CreateContainer(const std::string& id) { return std::make_shared<InventoryItemContainer>(id); }

    // A preview leaves random ids as they are. True when something was added to the result.
    static InventoryItems GenerateItems(const DropReward& reward, bool isPreview);     // gold, coins, then its items
    static bool GenerateItems(InventoryItems& result, const DropItems& drops, bool isPreview);
    static InventoryItems ExtractInventoryItems(std::span<const DropReward> rewards);  // drawn; no gold or coins
    static InventoryItems GenerateFallbackItems();
    static InventoryItems Copy(const InventoryItems& items);           // to show: the inventory keeps the objects that it is given

    static bool IsFiltered(const InventoryItem* item, InventoryFilterType filter);     // true: it passes
    static bool ComesBefore(const InventoryItem& a, const InventoryItem& b);           // in the inventory

    // Spare: spare/CarParts.cpp, Items.cpp
    static int GetPrice(std::string_view id);                          // -1 without a row
    static std::string GetCarPartPrefix(UpgradeName type) { return GetCarPartCategoryName(type) + "_"; }
    static std::string GetCarPartStrinId(UpgradeName type, int level) { return GetCarPartPrefix(type) + std::to_string(level); }
    static std::string GetCarPartIdAsRandom(int level);
    static int ExtractItemCarPartLevel(const DropItems& drops);
    static std::string GetCarPartIconName(UpgradeName type) { return GetCarPartCategoryName(type); }
};
