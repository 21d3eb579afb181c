/*
 * Declares a modal screen with a back button that tells where an item can be found. Link gives it
 * the item, and UpdateState derives everything shown from m_navigationInfo and the inventory.
 */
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
    // To be called after the screen is pushed; until then it has no item.
    void Link(NavigationInfo info);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    bool shouldPauseMainRender() const override { return true; }

protected:
    void OnDeactivate() override { m_upgradeInstalled.End(); }
    void UpdateState();
    // Virtual so that a derived screen can count in its own way, through the badge and the info
    // below.
    virtual void UpdateCount();

    Ref<TextBadge> m_countBadge{this, "held"};
    NavigationInfo m_navigationInfo;

private:
    DESCRIBED;
    struct Source
    {
        std::string name;
        SpriteRef picture;
        std::function<void()> go;
    };

    void OnActivate() override;
    void FindSources();
    void OnSourceClick(int index);

    Ref<InventoryItemCard> m_inventoryItemCard{this, "item"};
    Ref<TextBadge> m_captionBadge{this, "itemCaption"}, m_descriptionBadge{this, "itemWords"};
    Ref<ItemList> m_list{this, "sources"};

    // In the order of the list's rows, since OnSourceClick finds the action by row index.
    std::vector<Source> m_sources;
    Subscription m_upgradeInstalled;
};
