// Rewards that come from the game server, and what a reward puts into the inventory.
#include "data/records/RewardRecords.h"
#include "economy/items/InventoryUtils.h"
#include "persistence/RestReward.h"
#include "store/Store.h"

DropReward DropReward::Create(const RestReward* restReward, bool useVipBonus)
{
    if (!restReward)
        return Empty;
    // DropExcess changes the reward it is called on, so it works on a copy and leaves the caller's
    // untouched.
    RestReward reward = *restReward;
    reward.DropExcess();
    std::vector<DropItem> items;
    // Drawings and drop items end up in one list, told apart only by their string ids. Entries
    // without an id are left out.
    for (const RestCarDrawing& drawing : reward.carDrawings)
        if (!drawing.carStringId.empty())
            items.push_back({drawing.carStringId, drawing.count});
    for (const RestDropItem& item : reward.dropItems)
        if (!item.stringId.empty())
            items.push_back({item.stringId, item.count});
    // Worked out from the soft amount that remains after DropExcess: 1000 with a bonus of 200
    // becomes 1200.
    const int bonus = useVipBonus ? VIPService::GetCurrentCashWinBonus(reward.soft) : 0;
    return Create(AddAmounts(reward.soft, bonus), reward.hard, 0, std::move(items));
}

InventoryItems DropReward::GetInventoryItems(bool isPreview) const
{
    InventoryItems items;
    InventoryUtils::GenerateItems(items, dropItems, isPreview);
    return items;
}
