#pragma once
// Where an item is to be had. A press on a place takes the player there. It is opened through ItemNavigation (campaign/Campaign.h).
#include "campaign/sidemodes/NavigationInfo.h"
#include "economy/screens/items/InventoryItemCard.h"
#include "flow/ContextOwner.h"
#include "flow/kit/Kit.h"
#include "flow/widgets/Badges.h"

class UINavigatorContext : public BaseContext
{
public:
    void Link(NavigationInfo info) { LinkWithBuyParts(std::move(info), {}); }
    void LinkWithBuyParts(NavigationInfo info, std::function<void()> onUpdate);        // called after a purchase, and when it closes

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    bool shouldPauseMainRender() const override { return true; }

private:
    DESCRIBED;
    struct Source
    {
        std::string name;
        SpriteRef picture;
        std::function<void()> go;
    };

    void OnActivate() override;
    void OnDeactivate() override;
    void UpdateState();
    void UpdateCount();
    void FindSources();

    void OnSourceClick(int index);
    void OnBuyPartsClick();

    Ref<InventoryItemCard> m_inventoryItemCard{this, "item"};
    Ref<TextBadge> m_captionBadge{this, "itemCaption"}, m_descriptionBadge{this, "itemWords"}, m_countBadge{this, "held"};
    Ref<PriceButton> m_buyPartsButton{this, "buyParts"};
    Ref<ItemList> m_list{this, "sources"};

    NavigationInfo m_navigationInfo;
    std::vector<Source> m_sources;
    std::function<void()> m_onUpdateAction;
    Subscription m_upgradeInstalled;
};
