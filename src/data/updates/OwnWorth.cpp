#include "data/updates/OwnWorth.h"
#include "data/BuiltIn.h"
#include "data/records/EconomyRecords.h"
#include "data/records/StageRecords.h"
#include <algorithm>

namespace
{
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

template<class T, class Key>
void KeepRows(const std::vector<ISchema*>& downloaded, Key key, void (*raise)(T& served, const T& own))
{
    if (std::ranges::count(downloaded, &TableOf<T>()) == 0)
        return;
    std::vector<T> rows = TableOf<T>().GetItems();
    for (const T& own : BuiltInTable<T>().GetItems())
        if (const auto served = std::ranges::find(rows, std::invoke(key, own), key); served == rows.end())
            rows.push_back(own);
        else
            raise(*served, own);
    TableOf<T>().Fill(std::move(rows));
}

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

    // In his bag
    KeepRows<ContainerMetaVask>(downloaded, &DbItem::id, Replace);
    KeepRows<InventoryMetaVask>(downloaded, &InventoryMetaVask::stringId, [](auto& served, const auto& own) { served.type = own.type; });
    KeepRows<BoosterMetaVask>(downloaded, &DbItem::id, [](auto& served, const auto& own)
    {
        served.type = own.type;
        served.value = own.value;
    });
}
