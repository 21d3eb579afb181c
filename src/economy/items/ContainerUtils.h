#pragma once
// A container gives one item from each of its cells. Each cell draws from a saved bag (foundation/IndexGenerator.h), so over one
// pass every item comes exactly as often as its chance says, also across restarts.
#include "economy/items/InventoryItem.h"

class GeneratedLoot                                    // each kind and id stands in it once
{
public:
    DB::ContainerType type = DB::ContainerType::None;
    std::string sourceName = "unknown";                // the container's id

    const InventoryItems& GetItems() const { return m_items; }
    int Count() const { return int(m_items.size()); }
    bool IsEmpty() const { return m_items.empty(); }

    void SetItems(InventoryItems items);
    void AddItems(const InventoryItems& items);
    void FilterAndCombineItems();                      // see ContainerUtils::FilterContainerItem
    static void CombineSameItems(InventoryItems& items);

    // Spare: economy/spare/Items.cpp
    void AddItem(const InventoryItemPtr& item) { AddItems({item}); }
    std::string ToString() const;

private:
    InventoryItems m_items;
};

enum class ContainerRefusal { None, UnknownContainer, NotHeld };
enum class FreeContainerRefusal { None, NeverFree, NotYet };

struct ContainerUtils
{
    static const ContainerMetaVask* FindContainerMetaVask(std::string_view id);
    static DB::ContainerType GetContainerType(std::string_view id);
    static std::vector<const ContainerMetaVask*> GetAllUserContainers();               // those that the menu offers
    static std::string GetNameTag(DB::ContainerType type) { return "#ui_container_" + std::to_string(int(type)); }
    static const StoreItemMetaVask* FindStoreItem(const ContainerMetaVask& container);
    static bool IsForSale(const ContainerMetaVask& container);                         // for gold

    // Open takes the containers and grants their loot in one step, so no write of the profile holds the one without the other.
    // What it returns is only to be shown; it is empty after a refusal.
    static ContainerRefusal CheckOpen(const std::string& id, int count = 1);
    static GeneratedLoot Open(const std::string& id, int count = 1);
    static GeneratedLoot SilentOpenAllContainerToInventory();          // of every kind
    static InventoryItemPtr GenerateContainerToInventory(const std::string& id);       // grants one, unopened

    // Some are given away at intervals. Taking one puts it into the inventory and starts its clock anew.
    static FreeContainerRefusal CheckTakeFree(const ContainerMetaVask& container);
    static FreeContainerRefusal TakeFree(const ContainerMetaVask& container);

    static GeneratedLoot Generate(const std::string& id, int count);                   // only draws: spends and grants nothing

    // Drawings that the player cannot use become coins: the item itself, or its coins, or a part of it and coins for the rest.
    static InventoryItems FilterContainerItem(const InventoryItemPtr& item);

    static InventoryItems PreviewAllContainerItems(const ContainerMetaVask& container, bool needCombine);  // with their chances
    static int CalcContainerItemProbability(const ContainerMetaVask& container, const std::string& id);    // per cent

    // Spare: spare/Items.cpp
    static Color GetContainerColor(DB::ContainerType type);
    static std::string MakePrePackContainerNameForChapter(int chapterId, int chapterStep);
};

// For whoever edits the tables: logs containers that hold themselves or an unknown item, and cars with a bad count of parts.
struct GachaValidationTools
{
    static bool Validate();
    static bool IsValidItemName(const std::string& id);
};
