#pragma once
// Rows of cards: a tab of the shop, and the offers of a banner.
#include "store/screens/ShopItemCard.h"

class ScrollView;

// The cards that stand in its layout with a `fixedItemId`, and one more for each item that it is given.
// Few cards grow wider and stand in the middle; many scroll.
class ShopCardRow : public Component
{
public:
    std::string cardStyle = "shopCard";                // of the cards that it makes

    void LinkToRealStoreItems();                       // each card shows what holds now
    bool TryFocusItem(const StoreItemMetaVask* item);  // false: no shown card has it
    int ShownCount() const;                            // of all that stands in the row

    void LateUpdate() override;

protected:
    void Fill(const ShopManager::Items& items);
    std::vector<ShopItemCard*> FixedCards() const;

    Ref<SceneObject> m_content{this, "content"};
    std::vector<Ref<ShopItemCard>> m_madeCards;
};

// Style "shopContent".
class ShopContent : public ShopCardRow
{
public:
    StoreItemType type = StoreItemType::Common;

    void OnSelect();                                   // makes its cards anew
    void LateUpdate() override;

private:
    Ref<StatusPanel> m_status{this, "status"};
};

// Style "shopCardsPanel". A button in or above it may call OnClose.
class ShopItemCardsPanel : public ShopCardRow
{
public:
    // `onClose` is called when the last of these items is bought or has run out.
    void Link(const ShopManager::Items& items, std::function<void()> onClose);
    void OnClose();

private:
    void OnCardClosed();

    std::function<void()> m_closeCallback;
};
