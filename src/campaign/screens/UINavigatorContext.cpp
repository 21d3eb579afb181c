/*
 * Lists the places where an item can be got and takes the player to the one he presses.
 * ShowDrawing pushes the screen and then links it to the item's navigation info. UpdateState reads
 * the held count, fills the badges, has FindSources collect the places and builds one row for
 * each. A row carries no target of its own: its index leads back into m_sources, so the list and
 * that vector must be filled together and in the same order.
 */
#include "campaign/screens/UINavigatorContext.h"
#include "campaign/Campaign.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/records/StoryRecords.h"
#include "data/records/TimedEventRecords.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/items/ContainerUtils.h"
#include "economy/items/Inventory.h"
#include "economy/upgrades/UpgradeService.h"
#include "garage/screens/GarageSamples.h"
#include "guidance/Guidance.h"
#include "multiplayer/Multiplayer.h"
#include "timedevents/TimedEvents.h"

HANDLERS(UINavigatorContext, HANDLER(OnSourceClick));

void ItemNavigation::ShowDrawing(ContextOwner& screens, int carId)
{
    screens.Push<UINavigatorContext>().Link(NavigationInfo::FindDrawing(carId));
}

// The item

void UINavigatorContext::Link(NavigationInfo info)
{
    // The info must hold an item, since UpdateState reads it without a test. An item without
    // sources leaves the list empty, and then there is no row to focus.
    m_navigationInfo = std::move(info);
    UpdateState();
    if (m_list->count() > 0)
        m_list->FocusRow(0);
}

void UINavigatorContext::OnActivate()
{
    m_upgradeInstalled = Service<UpgradeService>().UpgradeInstalledEvent.Subscribe([this](auto&&...) { UpdateState(); });
    // When the screen is first opened, Link comes after Push, so there may be no item to show yet.
    if (m_navigationInfo.inventoryItem)                // back from the containers
        UpdateState();
}

void UINavigatorContext::UpdateState()
{
    InventoryItem& item = *m_navigationInfo.inventoryItem;
    // The count is written into the shared item before the card and UpdateCount read it, so both
    // show the same number.
    item.count = Service<Inventory>().GetCount(item.stringId);
    m_inventoryItemCard->Set(m_navigationInfo.inventoryItem);
    m_captionBadge->Set(item.GetName());
    m_descriptionBadge->Set(item.GetDescription());
    UpdateCount();
    FindSources();
    m_list->Fill<ListRow>(m_sources, [](ListRow& row, const Source& source)
    {
        row.Set(source.name);
        row.SetPicture(source.picture);
    });
}

void UINavigatorContext::UpdateCount()
{
    const InventoryItem& item = *m_navigationInfo.inventoryItem;
    // With 3 held and 10 needed the badge reads 3/10. An item for which no drawings are needed
    // gives 0 and hides the badge.
    const int needed = CarDrawingsAndPartsUtils::GetDrawingsMaxCount(CarDrawingsAndPartsUtils::GetCarIdByStringId(item.stringId));
    m_countBadge->Set(fmt::format("{}/{}", item.count, needed));
    m_countBadge->SetActive(needed > 0);
}

// Its sources

static void GoToCampaign(int campaignId, int stageId = -1)
{
    WorldMapRootState::OpenWorldMap([=]
    {
        CampaignsManager::OpenCampaignRaceChain(WorldMapState::ShowMapUnlessOnTop(), stageId, campaignId, stageId != -1);
    });
}

void UINavigatorContext::FindSources()
{
    // The rows come in a fixed order: stages, containers, multiplayer leagues, timed events. The
    // actions keep plain pointers to the records, so these must outlive the list.
    m_sources.clear();
    for (const StageDropMetaVask* drop : m_navigationInfo.GetStages())
        m_sources.push_back({StageUtils::GetStageCaptionForNavigation(drop->raceChainId, drop->order),
                             ResourcesUtils::LoadSprite("Art/Emblems/" + ToString(StageUtils::GetStageMeta(drop->id())->stageType)),
                             [drop] { GoToCampaign(CampaignsIds::ChapterIdToCampaignIdFast(drop->raceChainId), drop->id()); }});

    for (const ContainerMetaVask* container : m_navigationInfo.GetContainers())
    {
        // A chance of 12 adds (12%) to the name. At 0 the container is still listed, but without a
        // number.
        const int chance = ContainerUtils::CalcContainerItemProbability(*container, m_navigationInfo.inventoryItem->stringId);
        m_sources.push_back({LocDB::Get(container->name) + (chance > 0 ? fmt::format(" ({}%)", chance) : ""),
                             ResourcesUtils::GetInventoryItemIcon(container->stringId),
                             [this, container] { ItemScreens::ShowContainers(*owner, container->type, screenOf<UINavigatorContext>); }});
    }

    // All leagues lead to the same multiplayer campaign; they differ in name and picture.
    if (CampaignsManager::IsEnabled(CampaignsIds::MULTIPLAYER))
        for (const int subLeague : m_navigationInfo.GetMultiplayerSubLeagues())
            m_sources.push_back({fmt::format("{}. {}: {}", LocDB::Get("#multiplayer"), LocDB::Get("#mp_league"),
                                             MultiplayerUtils::GetLeagueName(subLeague)),
                                 ResourcesUtils::GetMpLeagueIcon(subLeague), [] { GoToCampaign(CampaignsIds::MULTIPLAYER); }});

    for (const TimedEventMetaVask* event : m_navigationInfo.GetTimedEvents())
    {
        const char* state = TimedEvents::IsEventActive(*event) ? "#ui_active" : "#ui_not_active";
        // The event is tested again at the press, as it may have ended since the row was made. A
        // press on an inactive one does nothing.
        const auto go = [event]
        {
            if (TimedEvents::IsEventActive(*event))
                GoToCampaign(event->eventData.campaignId);
        };
        m_sources.push_back({fmt::format("{}: {} ({})", LocDB::Get("#timed_event"), LocDB::Get(event->name), LocDB::Get(state)),
                             ResourcesUtils::GetTimedEvent(event->eventData.contentId, TimedEventIconType::Cover), go});
    }
}

void UINavigatorContext::OnSourceClick(int index)
{
    // Presses have no effect until the tutorial is fully completed. An index outside the list
    // throws.
    if (const std::function<void()> go = m_sources.at(size_t(index)).go; TutorialHelper::IsFullyCompleted())
        go();                                          // a copy: the screen may go on the way
}

SCREEN_SAMPLE_TASK(UINavigatorContext, Drawings)
{
    co_await VisitSampleGarage(sample, SampleCars::FOR_DRAWINGS);
    ItemNavigation::ShowDrawing(sample.Screens(), SampleCars::FOR_DRAWINGS);
}

SCREEN_SAMPLE(UINavigatorContext, Nowhere)
{
    ItemNavigation::ShowDrawing(sample.Screens(), SampleCars::OWNED);
}
