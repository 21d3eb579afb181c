#pragma once
// The shop: a tab for each type of item, and below them a word on adverts. Others open it by UIShopContext::Show.
#include "flow/BaseContext.h"
#include "store/screens/ShopCardRows.h"

// How long adverts stay away, or what a video brings.
class ShopDescriptionPanel : public Component
{
public:
    void Link(StoreItemType type);

    void OnEnable() override { KeepUpToDate(); }

private:
    Task KeepUpToDate();
    void Show();

    Ref<Image> m_picture{this, "notePicture"};
    Ref<Text> m_title{this, "noteTitle"}, m_descriptionText{this, "noteText"};
    StoreItemType m_currentType = StoreItemType::Hard;
};

class UIShopScreenContext : public BaseContext
{
public:
    void SelectContent(StoreItemType type);            // one without a tab changes nothing
    void TryFocusItem(const StoreItemMetaVask& item);

    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }
    std::vector<ShopContent*> contents() const { return m_pages->GetAllInChildren<ShopContent>(true); }    // in the order of the tabs
    ShopContent& currentContent() const { return *contents().at(size_t(m_tabs->selected())); }
    void SelectTab(int index);
    void UpdateCurrentContent();
    void OnRestorePurchases();

    Ref<TabBar> m_tabs{this, "tabs"};
    Ref<SceneObject> m_pages{this, "pages"}, m_restoreCard{this, "restore"};
    Ref<ShopDescriptionPanel> m_descriptionPanel{this, "note"};
    Subscriptions m_subscriptions;
};
