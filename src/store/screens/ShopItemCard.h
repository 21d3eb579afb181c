#pragma once
// One item of the store. Its price is the button: gold goes without a question, so a press on the picture must not buy.
// Style "shopCard"; ShopCardKinds.h has the other kinds.
//
//     if (card.Init(item))
//         card.Link();
#include "data/records/EconomyRecords.h"
#include "flow/kit/Kit.h"
#include "store/Store.h"

// "+25% extra". Style "shopSticker".
class ShopBonusSticker : public Component
{
public:
    void Setup(const StoreItemMetaVask& item);

private:
    Ref<Text> m_text{this, "stickerText"};
};

class ShopItemCard : public Component
{
public:
    std::string fixedItemId;                           // of a card that stands in a layout: the product that it shows
    bool plusPrefix = false;                           // before its amounts
    Signal<> CloseEvent;                               // each time that it hides

    static int GetCardLocalId(const StoreItemMetaVask& item) { return item.id() % 100 - 1; }       // picks the picture

    virtual bool Init(const StoreItemMetaVask* item);  // false, and hidden: this card cannot show it
    bool InitFixed() { return Init(PurchaseService::FindStoreItem(fixedItemId)); }
    void Link(std::string metaInfo = {});              // shows what holds now, or hides; again after each change
    void FastInit(const StoreItemMetaVask& item);      // shows it, whether or not it is on offer
    void SetActive(bool shown);
    const StoreItemMetaVask* GetStoreItem() const { return m_storeItem; }
    SceneObject& priceButton() const { return m_price->object(); }

    virtual bool IsBlockingGoingBack() const { return false; }
    virtual void OnBuy();

protected:
    virtual bool IsActive() const { return m_storeItem != nullptr; }
    virtual void FillInfo();
    virtual SpriteRef Picture() const;
    virtual std::string Description() const;
    virtual std::string Amounts() const;
    virtual ShownPrice Price() const;
    virtual void OnBuySuccess();
    virtual void OnBuyFailed();
    void SetUsable(bool usable);                       // else it is pale

    const StoreItemMetaVask* m_storeItem = nullptr;
    bool m_bonusesGiven = false;                       // it was bought on this very card
    Ref<Image> m_itemImage{this, "itemImage"};

private:
    Ref<Text> m_nameText{this, "itemName"}, m_descriptionText{this, "itemDescription"}, m_amountsText{this, "itemAmounts"};
    Ref<Image> m_glow{this, "itemGlow"};
    Ref<CanvasGroup> m_face{this, "itemFace"};
    Ref<PriceButton> m_price{this, "itemPrice"};
    Ref<ShopBonusSticker> m_bonusSticker{this, "bonusSticker?"};
    std::string m_metaInfo;
};
