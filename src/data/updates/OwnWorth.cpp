/*
 * Rebuilds the tables that a server has replaced, so that the game's own rows are in them and come
 * first. KeepOwnWorth calls KeepRows for one table after the other, with the key that identifies a
 * row and a function that puts own values back into the served row.
 */
#include "data/updates/OwnWorth.h"
#include "data/BuiltIn.h"
#include "data/records/EconomyRecords.h"
#include "data/records/StageRecords.h"
#include "data/records/UpgradeRecords.h"
#include <algorithm>

namespace
{
// Takes the larger of each amount by itself: served 100 coins and 5 gold, own 200 and 3, give 200
// and 5. An item that the server has left out is added.
void Raise(DropReward& served, const DropReward& own)
{
    served.dropCoins.amount = std::max(served.dropCoins.amount, own.dropCoins.amount);
    served.dropGold.amount = std::max(served.dropGold.amount, own.dropGold.amount);
    served.dropExperience.amount = std::max(served.dropExperience.amount, own.dropExperience.amount);
    std::vector<DropItem>& items = served.dropItems.items;
    for (const DropItem& item : own.dropItems.items)
        if (const auto same = std::ranges::find(items, item.stringId, &DropItem::stringId); same == items.end())
            items.push_back(item);
        else
            same->count = std::max(same->count, item.count);
}

// The game's own rows come first: whoever looks for one by a name or a type finds it, whatever else the server calls so.
template<class T, class Key>
void KeepRows(const std::vector<ISchema*>& downloaded, Key key, void (*raise)(T& served, const T& own))
{
    if (std::ranges::count(downloaded, &TableOf<T>()) == 0)
        return;
    std::vector<T> rows, served = TableOf<T>().GetItems();
    for (const T& own : BuiltInTable<T>().GetItems())
    {
        rows.push_back(own);
        if (const auto same = std::ranges::find(served, std::invoke(key, own), key); same != served.end())
        {
            rows.back() = *same;
            raise(rows.back(), own);
            // Taken out, so that only rows without a match are left to follow behind. Own A, B and
            // served B, C give A, B, C, with B raised.
            served.erase(same);
        }
    }
    std::ranges::move(served, std::back_inserter(rows));
    TableOf<T>().Fill(std::move(rows));
}

// Nothing of the served row counts.
template<class T>
void Replace(T& served, const T& own)
{
    served = own;
}
}

void KeepOwnWorth(const std::vector<ISchema*>& downloaded)
{
    // The first win of a race, a new level, a milestone's VIP
    KeepRows<StageDropMetaVask>(downloaded, &StageDropMetaVask::id, [](auto& served, const auto& own) { Raise(served.reward, own.reward); });
    KeepRows<PlayerLevelUpDropMetaVask>(downloaded, &DbItem::id, [](auto& served, const auto& own) { Raise(served.dropReward, own.dropReward); });
    KeepRows<VIPDeliveryMetaVask>(downloaded, &DbItem::id, Replace);
    KeepRows<CarPresetsMetaVask>(downloaded, &CarPresetsMetaVask::name, Replace);      // of parts that are sold once for a car

    // In his bag
    KeepRows<ContainerMetaVask>(downloaded, &DbItem::id, Replace);
    // All but the type comes from the server.
    KeepRows<InventoryMetaVask>(downloaded, &InventoryMetaVask::stringId, [](auto& served, const auto& own) { served.type = own.type; });
    KeepRows<BoosterMetaVask>(downloaded, &DbItem::id, [](auto& served, const auto& own)
    {
        served.type = own.type;
        served.value = own.value;
    });
}
