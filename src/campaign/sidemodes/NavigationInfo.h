#pragma once
// An item that the player lacks, and where he can get it at present. Each question searches anew.
#include "economy/items/InventoryItem.h"
#include <optional>

struct ContainerMetaVask;
struct StageDropMetaVask;
struct TimedEventMetaVask;

struct NavigationInfo
{
    InventoryItemPtr inventoryItem;                    // with a count of 0 when he holds none
    std::vector<std::string> stringIds;                // a source gives one of these

    static NavigationInfo FindDrawing(int carId);

    std::vector<const StageDropMetaVask*> GetStages() const;           // open, and not yet won
    std::vector<const ContainerMetaVask*> GetContainers() const;       // held, or to be had now
    std::vector<int> GetMultiplayerSubLeagues() const;
    std::vector<const TimedEventMetaVask*> GetTimedEvents() const;     // also those that are not on

    // Spare: campaign/spare/SideModes.cpp
    std::string ToString() const;

private:
    bool IsDrawingOf(int carId) const;
};
