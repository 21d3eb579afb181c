#include "economy/items/InventorySaveData.h"
#include "engine/Log.h"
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

// Two cars came to need more drawings; who had collected some is made up for it.
void InventorySaveData::OnMigrate()
{
    std::erase(items, nullptr);                        // entries that could not be read
    if (migrated_to_1_66_1)
        gameVersion = GameVersion::LINEAR_1_66_1;
    if (gameVersion >= GameVersion::LINEAR_1_66_1)
        return;
    gameVersion = GameVersion::LINEAR_1_66_1;
    constexpr int multiplier = 9, most = 25;
    for (const InventoryItemPtr& item : items)
    {
        const bool isAffected = item->stringId == "car_drawing_44" || item->stringId == "car_drawing_46";
        if (item->type != InventoryItemType::CarDrawing || !isAffected || item->count < 1)
            continue;
        const int before = std::exchange(item->count, std::min(multiplier * std::min(item->count, most), most));
        LogInfo(fmt::format("[MP-Compensation] InventorySaveData-> OnMigrate: Car Drawings Compensation for car ({}) with multiplier "
                            "''{}'': {} => {}", item->stringId, multiplier, before, item->count));
    }
    Save();
}

ContainerState* ContainerStateSaveData::FindState(const ContainerMetaVask& container)
{
    const auto found = std::ranges::find(states, container.stringId, &ContainerState::stringId);
    return found == states.end() ? nullptr : &*found;
}

ContainerState& ContainerStateSaveData::GetOrCreate(const ContainerMetaVask& container)
{
    if (ContainerState* state = FindState(container))
        return *state;
    ContainerState& state = states.emplace_back(ContainerState{.stringId = container.stringId});
    Actualize(state.indexGenerators, container.cellGenerators);
    return state;
}

bool ContainerStateSaveData::Actualize(std::vector<IndexGenerator>& bags, const std::vector<GeneratorCell>& cells)
{
    bool changed = bags.size() != cells.size();
    bags.resize(cells.size());
    for (size_t i = 0; i < cells.size(); ++i)
        changed |= bags[i].ActualizeOrInit(cells[i].items);
    return changed;
}
