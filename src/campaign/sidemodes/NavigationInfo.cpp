/*
 * Answers where a wanted item can be got: in stages, containers, multiplayer leagues or timed
 * events. Each search goes through a whole table or tuning list and compares what a source gives
 * with the ids in stringIds. Stages and containers can be searched for whatever ids are listed,
 * while leagues and events are matched by car and so find drawings alone. The results are pointers
 * to table rows, or plain indices, and are empty when nothing fits.
 */
#include "campaign/sidemodes/NavigationInfo.h"
#include "campaign/StageUtils.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/Service.h"
#include "data/records/TimedEventRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/items/ContainerUtils.h"
#include "economy/items/Inventory.h"
#include "economy/items/InventoryUtils.h"
#include "foundation/Lists.h"
#include "timedevents/TimedEvents.h"

NavigationInfo NavigationInfo::FindDrawing(int carId)
{
    const std::string id = InventoryIDs::GetCarDrawingStringId(carId);
    return {std::make_shared<InventoryItemCarDrawing>(id, Service<Inventory>().GetCount(id)), {id}};
}

bool NavigationInfo::IsDrawingOf(int carId) const
{
    // The car's id is turned into its drawing's id first, because stringIds holds item ids and not
    // car ids.
    return std::ranges::count(stringIds, InventoryIDs::GetCarDrawingStringId(carId)) > 0;
}

std::vector<const StageDropMetaVask*> NavigationInfo::GetStages() const
{
    std::vector<const StageDropMetaVask*> stages;
    for (const StageDropMetaVask& drop : BaseModel::QueryAll<StageDropMetaVask>())
    {
        // Free races have a second source of rewards, their checkpoints; for other chains the
        // pointer stays null and only the row's own reward counts.
        const FreeRaceInfo* freeRace = CampaignsIds::IsFreeRace(drop.raceChainId) ? FreeRaceManager::GetFreeRaceInfo(drop.order) : nullptr;
        const bool givesIt = drop.reward.HasAnyDrop(stringIds) || (freeRace && freeRace->GetNextOrLastCheckPoint().reward.HasAnyDrop(stringIds));
        if (givesIt && StageUtils::IsStageUnlockedForRace(drop))
            stages.push_back(&drop);
    }
    return stages;
}

static bool IsContainerToBeHad(const ContainerMetaVask& container)
{
    if (Service<Inventory>().GetCount(container.stringId) >= 1)
        return true;
    const StoreItemMetaVask* offer = ContainerUtils::FindStoreItem(container);
    // An offer without a timeout can be had at once, and one with a timeout when less than 1 is
    // left of it. GoldAndFree offers count even while theirs runs. A container without an offer
    // counts only if it is held.
    return offer && (!offer->HasTimeout() || offer->costType == CostType::GoldAndFree || offer->GetTimeoutLeft() < 1);
}

std::vector<const ContainerMetaVask*> NavigationInfo::GetContainers() const
{
    const auto givesIt = [this](const GeneratorCell& cell)
    {
        // One item in common is enough, in whichever cell it lies.
        return std::ranges::find_first_of(cell.items, stringIds, {}, &GenItem::name) != cell.items.end();
    };
    std::vector<const ContainerMetaVask*> containers;
    for (const ContainerMetaVask& container : BaseModel::QueryAll<ContainerMetaVask>())
        if (container.isVisible && std::ranges::any_of(container.cellGenerators, givesIt) && IsContainerToBeHad(container))
            containers.push_back(&container);
    return containers;
}

std::vector<int> NavigationInfo::GetMultiplayerSubLeagues() const
{
    std::vector<int> subLeagues;
    for (const auto& prize : GlobalParams::instance().multiplayer.carDrawings)
        if (IsDrawingOf(prize.carId))
            AddOnce(subLeagues, prize.subLeagueIndex);
    return subLeagues;
}

std::vector<const TimedEventMetaVask*> NavigationInfo::GetTimedEvents() const
{
    std::vector<const TimedEventMetaVask*> events;
    for (const TimedEventMetaVask& event : BaseModel::QueryAll<TimedEventMetaVask>())
        if (const std::optional<int> carId = TimedEvents::GetCarIdOf(event); carId && IsDrawingOf(*carId))
            events.push_back(&event);
    return events;
}
