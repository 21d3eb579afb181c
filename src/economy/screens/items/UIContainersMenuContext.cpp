/*
 * Lists the player's containers as rows, lets him open, take or buy them, and keeps the sign on
 * the menu's button current. The menu has one shared panel of details, which it moves below the
 * row that is unfolded. A press goes from the row to the menu, which changes m_curPanel and
 * refreshes all rows; each row asks the menu back whether it is the unfolded one. While the menu
 * is active, changes of inventory and gold cause the same refresh.
 */
#include "economy/screens/items/UIContainersMenuContext.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/Amounts.h"
#include "economy/Economy.h"
#include "economy/items/Inventory.h"
#include "economy/money/MoneyManager.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "store/Store.h"
#include <fmt/format.h>

DESCRIBE(UIContainerShortPanel, STORED_AS("UIContainerShortPanel"));
TEMPLATE_COMPONENT(UIContainerShortPanel);
HANDLERS(UIContainerShortPanel, HANDLER(OnClickPanel), HANDLER(OnOpenButton));
DESCRIBE(UIContainerAddPanel, STORED_AS("UIContainerAddPanel"));
TEMPLATE_COMPONENT(UIContainerAddPanel);
HANDLERS(UIContainerAddPanel, HANDLER(OnPressBuy));
DESCRIBE(ContainerNotifier, STORED_AS("ContainerNotifier"));
TEMPLATE_COMPONENT(ContainerNotifier);

// A row

void UIContainerShortPanel::Awake()
{
    // The end of the wait changes nothing in the inventory, so the row refreshes itself at that
    // moment.
    m_timer->ended.Add([this] { UpdatePanel(); });
}

void UIContainerShortPanel::Link(UIContainersMenuContext& menu, const ContainerMetaVask& row)
{
    // Menu and container must be set before UpdatePanel, which reads both.
    m_parent = menu;
    container = &row;
    object().name = row.stringId;
    m_icon->Set(row.type);
    m_name->SetText(LocDB::Get(row.name));
    m_description->SetText(LocDB::Get(row.description));
    Get<RarityFrame>()->SetRarity(InventoryUtils::GetRarity(row.stringId));
    UpdatePanel();
}

void UIContainerShortPanel::UpdatePanel()
{
    const FreeContainerRefusal free = ContainerUtils::CheckTakeFree(*container);
    const bool isUnfolded = m_parent->IsPanelOpened(*this);
    m_count = Service<Inventory>().GetCount(container->stringId);
    m_countText->SetText(m_count > 0 ? fmt::format("×{}", m_count) : "");
    m_free->SetActive(free != FreeContainerRefusal::NeverFree);
    // The store item is looked up only for a container that can be free at some time.
    if (free != FreeContainerRefusal::NeverFree)
        m_timer->SetSecondsLeft(double(ContainerUtils::FindStoreItem(*container)->GetTimeoutLeft()));
    // The button also shows with none held if a free one is ready, because OnOpenButton takes that
    // one first.
    m_openButton->SetActive(m_count > 0 || free == FreeContainerRefusal::None);
    // It fills the place of the missing open button on a folded row; once unfolded, the panel
    // below has the real buttons for buying.
    m_buyFakeButton->SetActive(!m_openButton->activeSelf() && IsCanBuy() && !isUnfolded);
    m_fold->transform().SetLocalRotation(Euler(0, 0, isUnfolded ? 180 : 0));

    constexpr float buttonRoom = 368;                  // units; without a button the whole row unfolds it
    RectOf(*m_details).SetOffsets({}, {m_openButton->activeSelf() || m_buyFakeButton->activeSelf() ? -buttonRoom : 0, 0});
}

int64_t UIContainerShortPanel::sortWeight() const
{
    // Rows sort by rising weight. Id 12 with 3 held gives 12 - 36000 = -35988, id 11 with 1 held
    // gives -10989, and id 12 with none stays at 12: held ones come first, the rest by id. The
    // count is the one from the last UpdatePanel.
    return container->id() - int64_t(1000) * container->id() * m_count;
}

bool UIContainerShortPanel::IsCanBuy() const
{
    return UIShopContext::IsAvailable() && ContainerUtils::IsForSale(*container);
}

PurchaseableStoreItem UIContainerShortPanel::UnitOf(int count) const
{
    // There must be a store item, so callers test IsCanBuy first.
    const StoreItemMetaVask& single = *ContainerUtils::FindStoreItem(*container);
    const std::string id = fmt::format("{}_{}", single.storeItemId, count);
    const auto* pack = BaseModel::Get<StoreItemMetaVask>([&id](const StoreItemMetaVask& item) { return item.storeItemId == id; });
    // For a single item "box" and a count of 5 this looks for "box_5". If the store has no such
    // pack, the single item is bought with a count of 5.
    PurchaseableStoreItem unit{.storeItem = pack ? pack : &single, .countToBuy = count};
    // The price can be asked only when item and count are in place; it is kept as the one that was
    // shown.
    unit.shownGold = unit.GoldPrice();
    return unit;
}

void UIContainerShortPanel::OnClickPanel()
{
    m_parent->OnClickContainerPanel(*this);
}

void UIContainerShortPanel::OnOpenButton()
{
    // The free one is taken before opening, since with none held OpenContainer would refuse.
    ContainerUtils::TakeFree(*container);
    ItemScreens::OpenContainer(*m_parent->owner, container->stringId);
}

void UIContainerShortPanel::OnPressBuy(int count)
{
    const auto offerGold = [](auto&) { UIShopContext::Show(StoreItemType::Hard, ShopEnteredReasonType::ContainersBuy, false); };
    // The shop may have become unavailable since the buttons were drawn, so this is tested again
    // at the press.
    if (IsCanBuy())
        ShopManager::Buy(UnitOf(count), {}, offerGold, false);
}

// What unfolds

void UIContainerAddPanel::Link(UIContainerShortPanel& panel)
{
    m_panel = panel;
    // Each container needs a second text whose key is that of its short description with "_full"
    // added.
    m_fullDescription->SetText(LocDB::Get(panel.container->description + "_full"));

    // Not combined: 800 coins or 1 500 would read as 2 300, which nobody can get.
    const InventoryItems preview = ContainerUtils::PreviewAllContainerItems(*panel.container, false);
    m_itemsViewer->Fill(preview);
    m_itemsViewer->FillByGachaChances(preview, true);

    m_buyList->SetActive(panel.IsCanBuy());
    // Beyond this point UnitOf reads the store item, which only a container for sale is sure to
    // have.
    if (!panel.IsCanBuy())
        return;
    for (const ContainerBuyLine& line : m_buyLines)
    {
        const int price = ClampAmount(panel.UnitOf(line.containersCount).GoldPrice());
        line.button->SetLabel(fmt::format("{} ×{}", LocDB::Get("#ui_buy"), line.containersCount));
        line.button->SetPrice(ShownPrice::Gold(price, MoneyManager::main().IsEnoughHard(price)));
    }
}

// The menu

void UIContainersMenuContext::OnActivate()
{
    // The menu starts folded each time. The old choice must go before the rows are linked anew, as
    // a row may now stand for another container.
    m_curPanel = nullptr;
    m_addPanel->object().SetActive(false);
    const std::vector<const ContainerMetaVask*> containers = ContainerUtils::GetAllUserContainers();
    // Rows are reused: with five rows and three containers two are destroyed, and in the opposite
    // case the missing ones are cloned.
    for (; m_panels.size() > containers.size(); m_panels.pop_back())
        DestroyNow(m_panels.back()->object());
    while (m_panels.size() < containers.size())
        m_panels.emplace_back(Instantiate(*m_panelTemplate, m_panelTemplate->parent()).Get<UIContainerShortPanel>());
    for (size_t i = 0; i < containers.size(); ++i)
        m_panels[i]->Link(*this, *containers[i]);
    // Sorting needs the counts that Link has just read. It happens only here, so rows keep their
    // places while the menu is open, even when counts change.
    std::ranges::sort(m_panels, {}, [](const Ref<UIContainerShortPanel>& panel) { return panel->sortWeight(); });
    for (const Ref<UIContainerShortPanel>& panel : m_panels)
    {
        panel->object().SetSiblingIndex(INT_MAX);
        panel->object().SetActive(true);
    }
    m_scrollView->SetNormalizedPosition({0, 1});
    m_inventoryChanged = Service<Inventory>().InventoryChangedEvent.Subscribe([this] { UpdatePanels(); });
    m_goldChanged = Service<MoneyManager>().HardChangedEvent.Subscribe([this](int) { UpdatePanels(); });
}

void UIContainersMenuContext::OnDeactivate()
{
    // OnActivate subscribes again each time, so an inactive menu does not react to changes.
    m_inventoryChanged.End();
    m_goldChanged.End();
}

void UIContainersMenuContext::UpdatePanels()
{
    for (const Ref<UIContainerShortPanel>& panel : m_panels)
        panel->UpdatePanel();
    // The unfolded panel is linked again as well, because its prices show whether the gold
    // suffices.
    if (m_curPanel)
        m_addPanel->Link(*m_curPanel);
}

void UIContainersMenuContext::OnClickContainerPanel(UIContainerShortPanel& panel)
{
    SceneObject& unfolding = m_addPanel->object();
    // Pressing the unfolded row folds it.
    m_curPanel = IsPanelOpened(panel) ? nullptr : &panel;
    unfolding.SetActive(false);
    // This is needed when folding too: the previous row turns its arrow back and may show its buy
    // button again.
    UpdatePanels();
    if (!m_curPanel)
        return;
    // The panel goes to the end first, so that it does not count among the rows before the target.
    // From A, panel, B, C this makes A, B, C, panel; B is then at 1, the panel goes to 2, and the
    // result is A, B, panel, C.
    unfolding.SetSiblingIndex(INT_MAX);
    const std::vector<SceneObject*>& rows = unfolding.parent()->children();
    unfolding.SetSiblingIndex(int(std::ranges::find(rows, &panel.object()) - rows.begin()) + 1);
    unfolding.SetActive(true);
    // The panel has only just appeared, so its place must be computed before the list can scroll
    // to it.
    UpdateLayouts();
    m_scrollView->ScrollTo(RectOf(unfolding));
}

void UIContainersMenuContext::SetAsCurrentOpened(DB::ContainerType type)
{
    const auto found = std::ranges::find(m_panels, type, [](const Ref<UIContainerShortPanel>& panel) { return panel->container->type; });
    // An unfolded row is left alone, since the press simulated below would fold it. A type without
    // a row is ignored.
    if (found == m_panels.end() || IsPanelOpened(**found))
        return;
    Focus::Set(&(*found)->object().GetInChildren<Button>()->object());
    OnClickContainerPanel(**found);
}

void ItemScreens::ShowContainers(ContextOwner& screens, DB::ContainerType unfolded, const ScreenClass* inPlaceOf)
{
    const ScreenType menu = screenOf<UIContainersMenuContext>;
    BaseContext& shown = inPlaceOf ? screens.SubstitutePush(inPlaceOf, menu) : screens.PushOrActivatFromStack(menu);
    // The rows are made in OnActivate, so the menu has to be shown before one of them can be
    // unfolded.
    static_cast<UIContainersMenuContext&>(shown).SetAsCurrentOpened(unfolded);
}

// The sign on its button

void ContainerNotifier::OnEnable()
{
    m_inventoryChanged = Service<Inventory>().InventoryChangedEvent.Subscribe([this] { Show(); });
    // A free container becomes ready by time alone, without an inventory event, so the sign is
    // also checked every half second.
    WatchClock();
}

Task ContainerNotifier::WatchClock()
{
    for (;;)
    {
        Show();
        co_await RealSeconds(0.5);
    }
}

void ContainerNotifier::Show()
{
    m_counter->SetCount(Service<Inventory>().GetCount(InventoryItemType::Container));
    m_freeSign->SetActive(std::ranges::any_of(ContainerUtils::GetAllUserContainers(), [](const ContainerMetaVask* container)
    {
        return ContainerUtils::CheckTakeFree(*container) == FreeContainerRefusal::None;
    }));
}

SCREEN_SAMPLE(UIContainersMenuContext, New)
{
    ItemScreens::ShowContainers(sample.Screens());
}

SCREEN_SAMPLE(UIContainersMenuContext, Unfolded)
{
    Service<Inventory>().AddItems({InventoryUtils::Create("container_12", 3), InventoryUtils::Create("container_11", 1)});
    ItemScreens::ShowContainers(sample.Screens(), DB::ContainerType::New12Gold);
}
