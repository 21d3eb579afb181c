// All that the player holds, as cards under tabs. A press on a card uses the item.
#include "core/Service.h"
#include "economy/Economy.h"
#include "economy/items/Inventory.h"
#include "economy/screens/items/ItemsViewer.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "flow/kit/Kit.h"

// Three inventory events keep the cards current while the screen is active. A changed list or a
// clearing rebuilds them through Fill, while a change of one item goes to the viewer as that item
// alone. Each way ends in ShowWhetherEmpty, since each can alter how many cards are shown.
class UIInventoryContext : public BaseContext
{
public:
    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    DESCRIBED;
    // In the order of the layout's tabs. Car parts are retired, so they have none.
    static constexpr InventoryFilterType filters[] = {InventoryFilterType::All, InventoryFilterType::CarDrawings,
                                                      InventoryFilterType::Boosters, InventoryFilterType::Fuel};

    void OnActivate() override
    {
        Inventory& inventory = Service<Inventory>();
        m_listChanged = inventory.InventoryItemsChangedEvent.Subscribe([this](const InventoryItems&) { Fill(); });
        m_cleared = inventory.InventoryClearedEvent.Subscribe([this] { Fill(); });
        m_itemChanged = inventory.InventoryItemChangedEvent.Subscribe([this](const InventoryItem& item)
        {
            m_itemsViewer->ChangeItem(item);
            ShowWhetherEmpty();
        });
        // The events only tell of later changes, so what is already held has to be filled in here.
        Fill();
    }

    void OnDeactivate() override
    {
        // Ended before the marking below, so that no event it may raise can refill a viewer that
        // is about to be cleared.
        for (Subscription* subscription : {&m_listChanged, &m_itemChanged, &m_cleared})
            subscription->End();
        // Resolve may give null here, unlike in OnActivate, which takes the service as given;
        // without an inventory there is nothing to mark.
        if (Inventory* inventory = DependencyInjector::Resolve<Inventory>())
            inventory->MarkAllAsSeens();
        m_itemsViewer->Clear();
    }

    void Fill()
    {
        m_itemsViewer->Link(owner, Service<Inventory>().GetSorted());
        ShowWhetherEmpty();
    }

    void SetFilterType(int tab)
    {
        // The tab is an index into filters, so the layout must hand over 0 to 3; tab 2, for
        // example, picks Boosters.
        m_itemsViewer->ApplyFilter(filters[tab]);
        ShowWhetherEmpty();
    }

    void ShowWhetherEmpty()
    {
        if (m_itemsViewer->shownCount() == 0)
            m_status->ShowEmpty();
        else
            m_status->Hide();
    }

    void ShowContainers() { ItemScreens::ShowContainers(*owner); }

    Ref<ItemsViewer> m_itemsViewer{this, "content"};
    Ref<StatusPanel> m_status{this, "status"};
    Subscription m_listChanged, m_itemChanged, m_cleared;
};

HANDLERS(UIInventoryContext, HANDLER(SetFilterType), HANDLER(ShowContainers));

void ItemScreens::ShowInventory(ContextOwner& screens)
{
    screens.PushOrActivatFromStack<UIInventoryContext>();
}

SCREEN_SAMPLE(UIInventoryContext, Full)
{
    const auto give = [](std::vector<DropItem> items)
    {
        Service<Inventory>().AddItems(DropReward::Create(0, 0, 0, std::move(items)).GetInventoryItems(false));
    };
    give({{"fuel", 7}, {"booster_nitro", 3}, {"booster_rpm", 2}, {"booster_time", 1}, {"booster_knockout_anti", 1},
          {"booster_cleanride_touch", 4}, {"booster_increased_damage", 2}, {"container_10", 2}});
    // The marking stands between the two batches, so that the sample has both seen and unseen
    // items.
    Service<Inventory>().MarkAllAsSeens();
    give({{"car_drawing_4", 11}, {"booster_nitro2", 1}, {"container_13", 1}});
    ItemScreens::ShowInventory(sample.Screens());
}

SCREEN_SAMPLE(UIInventoryContext, Empty)
{
    Service<Inventory>().Clear();
    ItemScreens::ShowInventory(sample.Screens());
}

SCREEN_SAMPLE(UIInventoryContext, RetiredPart)
{
    // No tab names this kind of item, so the sample shows what the screen makes of one that is
    // still held.
    Service<Inventory>().Add(std::make_shared<InventoryItemCarPart>("car_part_turbo_4", 2));
    ItemScreens::ShowInventory(sample.Screens());
}
