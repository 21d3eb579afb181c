#pragma once
#include "core/SaveData.h"
#include "data/GameVersion.h"
#include "economy/items/InventoryItem.h"

struct InventorySaveData : SaveDataBase
{
    bool startingContainerReceived = false;
    InventoryItems items;
    bool migrated_to_1_66_1 = false;                   // as older profiles say it
    int gameVersion = GameVersion::LINEAR_1_65_2;      // up to which the record has been migrated

    InventoryItems& Get() { return items; }
    void Set(InventoryItems newItems);
    void SetStartingContainerReceived();
    void Reset();                                      // does not save

    void OnMigrate() override;
    void Save() override;                              // may drop items
};

struct ContainerState
{
    std::string stringId;                              // of the container
    std::vector<IndexGenerator> indexGenerators;       // a bag for each of its cells
};

struct ContainerStateSaveData : SaveDataBase           // none of its other operations saves
{
    std::vector<ContainerState> states;

    ContainerState* FindState(const ContainerMetaVask& container);
    ContainerState& GetOrCreate(const ContainerMetaVask& container);    // for a draw

    void OnMigrate() override { Save(); }
};
