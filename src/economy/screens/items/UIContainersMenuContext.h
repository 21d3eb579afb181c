#pragma once
// A row for each container that the game offers. A press unfolds what may be in it and what it costs.
#include "economy/screens/items/ContainerReceivingAnimator.h"
#include "economy/screens/items/ItemsViewer.h"
#include "engine/ui/controls/ScrollView.h"
#include "flow/BaseContext.h"
#include "flow/kit/Kit.h"
#include "store/Store.h"

class UIContainersMenuContext;

class UIContainerShortPanel : public Component         // one row
{
public:
    const ContainerMetaVask* container = nullptr;

    void Link(UIContainersMenuContext& menu, const ContainerMetaVask& row);
    void UpdatePanel();
    int64_t sortWeight() const;                        // the lowest comes first: those that are held, then the others by id
    bool IsCanBuy() const;
    PurchaseableStoreItem UnitOf(int count) const;     // 5 and 10 may have prices of their own

    void OnClickPanel();
    void OnOpenButton();
    void OnPressBuy(int count);

    void Awake() override;

private:
    Ref<ContainerImage> m_icon{this, "containerIcon"};
    Ref<Text> m_name{this, "containerName"}, m_description{this, "containerDesc"}, m_countText{this, "containerCount"};
    Ref<SceneObject> m_openButton{this, "open"}, m_buyFakeButton{this, "buyFake"}, m_free{this, "free"};
    Ref<SceneObject> m_details{this, "details"}, m_fold{this, "fold"};
    Ref<CountdownChip> m_timer{this, "timer"};
    Ref<UIContainersMenuContext> m_parent;
    int m_count = 0;
};

class UIContainerAddPanel : public Component           // unfolds under a row
{
public:
    void Link(UIContainerShortPanel& panel);
    void OnPressBuy(int count) { m_panel->OnPressBuy(count); }

private:
    struct ContainerBuyLine
    {
        int containersCount;
        Ref<PriceButton> button;
    };

    Ref<Text> m_fullDescription{this, "fullDescription"};
    Ref<ItemsViewer> m_itemsViewer{this, "preview"};
    Ref<SceneObject> m_buyList{this, "buyList"};
    ContainerBuyLine m_buyLines[3] = {{1, {this, "buy1"}}, {5, {this, "buy5"}}, {10, {this, "buy10"}}};
    Ref<UIContainerShortPanel> m_panel;
};

class UIContainersMenuContext : public BaseContext
{
public:
    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

    void OnClickContainerPanel(UIContainerShortPanel& panel);  // unfolds it, or folds it again
    void SetAsCurrentOpened(DB::ContainerType type);
    bool IsPanelOpened(const UIContainerShortPanel& panel) const { return m_curPanel.get() == &panel; }

private:
    void OnActivate() override;
    void OnDeactivate() override;
    void UpdatePanels();

    Ref<SceneObject> m_panelTemplate{this, "panelTemplate"};
    Ref<UIContainerAddPanel> m_addPanel{this, "addPanel"};
    Ref<ScrollView> m_scrollView{this, "containers"};
    std::vector<Ref<UIContainerShortPanel>> m_panels;  // from the top
    Ref<UIContainerShortPanel> m_curPanel;
    Subscription m_inventoryChanged, m_goldChanged;
};

// On the button that leads to the menu: how many containers are held, and whether a free one is ready.
class ContainerNotifier : public Component
{
public:
    void OnEnable() override;
    void OnDisable() override { m_inventoryChanged.End(); }

private:
    Task WatchClock();
    void Show();

    Ref<NoticeBadge> m_counter{this, "containerCounter"};
    Ref<SceneObject> m_freeSign{this, "containerFree"};
    Subscription m_inventoryChanged;
};
