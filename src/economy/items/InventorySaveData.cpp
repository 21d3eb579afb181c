/*
 * Keeps the inventory list and the draw state of containers in the player's profile. Set replaces
 * the whole list and saves; Save prunes it before the base class stores it. OnMigrate has to drop
 * null entries first, since Save reads each entry unchecked.
 */
#include "economy/items/InventorySaveData.h"
#include "engine/Log.h"
#include "persistence/RestReward.h"
#include <fmt/format.h>

DESCRIBE(InventorySaveData, STORED_AS("SaveData.InventorySaveData"), BASE(SaveDataBase), FIELD(startingContainerReceived),
         FIELD(items), FIELD(migrated_to_1_66_1), FIELD(gameVersion));
DESCRIBE(ContainerState, STORED_AS("SaveData.ContainerState"), FIELD(stringId), FIELD(indexGenerators));
DESCRIBE(ContainerStateSaveData, STORED_AS("SaveData.ContainerStateSaveData"), BASE(SaveDataBase), FIELD(states));

void InventorySaveData::Set(InventoryItems newItems)
{
    items = std::move(newItems);
    Save();
}

void InventorySaveData::SetStartingContainerReceived()
{
    startingContainerReceived = true;
    Save();
}

void InventorySaveData::Reset()
{
    startingContainerReceived = false;
    items.clear();
}

// An item that this game lacks stays: a newer version or another server knows it. But a server can invent them without end.
void InventorySaveData::Save()
{
    constexpr size_t mostKinds = 300;
    const auto isKnown = [](const std::string& id)
    {
        return std::ranges::count(BaseModel::QueryAll<InventoryMetaVask>(), id, &InventoryMetaVask::stringId) > 0;
    };
    size_t kinds = 0;
    // The counter is captured by reference, so copies of the predicate share it. An id that is too
    // long goes at once, uncounted. The first 300 others stay; after them only ids with a row in
    // the table do, and only then is the table searched.
    std::erase_if(items, [&](const InventoryItemPtr& item)
    {
        return item->stringId.size() > longestItemId || (++kinds > mostKinds && !isKnown(item->stringId));
    });
    SaveDataBase::Save();
}

// Two cars came to need more drawings; who had collected some is made up for it.
void InventorySaveData::OnMigrate()
{
    std::erase(items, nullptr);                        // entries that could not be read
    for (const InventoryItemPtr& item : items)
        item->count = ClampAmount(item->count);
    // Saved before the version check, so that the repairs are kept even when no compensation is
    // due.
    Save();
    if (migrated_to_1_66_1)
        gameVersion = GameVersion::LINEAR_1_66_1;
    if (gameVersion >= GameVersion::LINEAR_1_66_1)
        return;
    // The mark and the new counts go out in the one Save below. Without the mark the next load
    // would multiply again: 2 drawings become 18, then 25.
    gameVersion = GameVersion::LINEAR_1_66_1;
    constexpr int multiplier = 9, most = 25;
    for (const InventoryItemPtr& item : items)
    {
        const bool isAffected = item->stringId == "car_drawing_44" || item->stringId == "car_drawing_46";
        if (item->type != InventoryItemType::CarDrawing || !isAffected || item->count < 1)
            continue;
        // The inner limit keeps the product at 225 or less, so it cannot overflow. 3 drawings give
        // 27, cut to 25.
        const int before = std::exchange(item->count, std::min(multiplier * std::min(item->count, most), most));
        LogInfo(fmt::format("[MP-Compensation] InventorySaveData-> OnMigrate: Car Drawings Compensation for car ({}) with multiplier "
                            "''{}'': {} => {}", item->stringId, multiplier, before, item->count));
    }
    Save();
}

ContainerState* ContainerStateSaveData::FindState(const ContainerMetaVask& container)
{
    const auto found = std::ranges::find(states, container.stringId, &ContainerState::stringId);
    // Points into the vector, so it holds only until a state is added.
    return found == states.end() ? nullptr : &*found;
}

ContainerState& ContainerStateSaveData::GetOrCreate(const ContainerMetaVask& container)
{
    ContainerState* known = FindState(container);
    ContainerState& state = known ? *known : states.emplace_back(ContainerState{.stringId = container.stringId});
    // Generators belong to cells by position, so both lists need the same length before the loop.
    state.indexGenerators.resize(container.cellGenerators.size());
    for (size_t i = 0; i < state.indexGenerators.size(); ++i)
        state.indexGenerators[i].ActualizeOrInit(container.cellGenerators[i].items);
    return state;
}
