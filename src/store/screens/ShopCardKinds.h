#pragma once
// The cards that differ from the plain one in when they are shown, what they say, or what a press does.
#include "store/screens/ShopItemCard.h"

std::string PriceInsteadOf(const std::string& price, const std::string& oldPrice);     // the old one may be empty

// A car, a mechanic or a body kit that is on offer for a time, with its discount. Style "shopOfferCard".
class ShopItemSpecialCard : public ShopItemCard
{
public:
    bool Init(const StoreItemMetaVask* item) override;
    void OnBuy() override;
    void OnNavigateToShop();                           // for a button that leads to this offer instead of buying it

    void Awake() override;

protected:
    bool IsActive() const override;
    void FillInfo() override;
    SpriteRef Picture() const override;
    ShownPrice Price() const override;
    void OnBuySuccess() override;

private:
    Ref<CountdownChip> m_timerBadge{this, "itemTimer"};
    Ref<Text> m_discount{this, "discountText"}, m_carRating{this, "carRating"};
    Ref<SceneObject> m_discountSticker{this, "discount"};
    bool m_passive = false;                            // its offer has no conditions
};

// Style "shopFuelCard".
class ShopItemFuelCard : public ShopItemCard
{
public:
    void OnBuy() override;

    void OnEnable() override;
    void OnDisable() override { m_fuelChanged.End(); }

protected:
    void FillInfo() override;
    std::string Description() const override;
    std::string Amounts() const override;

private:
    bool IsInVain() const;                             // the tank cannot hold it

    Subscription m_fuelChanged;
};

// Coins for a video: it waits for its time, and for its turn. Style "shopRewardCard".
class ShopItemRewardCard : public ShopItemCard
{
public:
    float interactiveScaleFactor = 1.2f;               // of the picture, while it can be taken

    bool Init(const StoreItemMetaVask* item) override { return ShopItemCard::Init(item && item->HasTimeout() ? item : nullptr); }
    void OnBuy() override;

    void Awake() override;

protected:
    void FillInfo() override;

private:
    Ref<CountdownChip> m_timerLabel{this, "itemTimer"};
};

// Gives its item for a visit to a page, such as the game's own on a social network. Style "shopWebCard".
class ShopItemWebCard : public ShopItemCard
{
public:
    std::string url;                                   // without an https address the card stays hidden
    SpriteRef banner, logo, background;                // on the card, and in the window that thanks

    void OnBuy() override;

protected:
    bool IsActive() const override
    {
        return m_storeItem && url.starts_with("https://") && !ShopManager::IsSpecialAllreadyBought(*m_storeItem);
    }
    SpriteRef Picture() const override { return banner ? banner : ShopItemCard::Picture(); }
    ShownPrice Price() const override;
    virtual void OpenURL();
    virtual void ShowModal();                          // thanks for the visit

private:
    Task VisitPage();
};

// The same for the page of another game, with the pictures of its offer. Style "shopCrossPromoCard".
class ShopItemCrossPromoCard : public ShopItemWebCard
{
public:
    bool Init(const StoreItemMetaVask* item) override;
    void OnBannerClick();

protected:
    void OpenURL() override;
    void ShowModal() override;
    void OnBuySuccess() override;
};
