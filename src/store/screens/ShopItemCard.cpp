/*
 * Shows one store item as a card and sells it. Init or FastInit sets m_storeItem, which FillInfo
 * and the buying code then read without a null test. Link decides whether the card is shown and
 * fills it through virtual methods, so that other kinds of card can change single parts. SetActive
 * raises CloseEvent when it hides the card, and rows rely on that to notice that a card is gone. A
 * purchase comes back later through OnBuySuccess or OnBuyFailed, if the card still exists.
 */
#include "store/screens/ShopItemCard.h"
#include "data/texts/LocDB.h"
#include "economy/Amounts.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIUtils.h"
#include "foundation/Lists.h"
#include "foundation/Numbers.h"
#include "services/Statistics.h"
#include <fmt/format.h>

DESCRIBE(ShopBonusSticker, STORED_AS("ShopBonusSticker"));
TEMPLATE_COMPONENT(ShopBonusSticker);
DESCRIBE(ShopItemCard, FIELD(fixedItemId), FIELD(plusPrefix));
TEMPLATE_COMPONENT(ShopItemCard);
HANDLERS(ShopItemCard, HANDLER(OnBuy));

void ShopBonusSticker::Setup(const StoreItemMetaVask& item)
{
    constexpr const char* colors[] = {"62ac00", "ffba00", "e15e06", "c62818", "7a0000"};       // by priority, from 1
    // The range of priorities guards the index into the colours. Priority 3 with 25 percent takes
    // the third colour and reads "+25%" and the bonus word; priority 0 or 6, or a bonus below 1,
    // hides the sticker.
    const bool isShown = item.bonusPriority >= 1 && item.bonusPriority <= int(std::size(colors)) && item.bonusPercent >= 1;
    object().SetActive(isShown);
    if (!isShown)
        return;
    Get<Image>()->SetColor(UIUtils::HexToColor(colors[item.bonusPriority - 1]));
    m_text->SetColor(StyleColor(item.bonusPriority <= 2 ? "onAccent" : "text"));
    m_text->SetText(FormatText("+{0}% {1}", item.bonusPercent, LocDB::Get("#inapp_bonus")));
}

bool ShopItemCard::Init(const StoreItemMetaVask* item)
{
    m_storeItem = item;
    // This hides the object without CloseEvent, unlike SetActive. An item that is found does not
    // show the card yet; that is left to Link.
    if (!item)
        object().SetActive(false);
    return item != nullptr;
}

void ShopItemCard::Link(std::string metaInfo)
{
    m_metaInfo = std::move(metaInfo);
    // IsActive has to come first: in this class it is the null test that protects the dereference
    // after it.
    const bool isShown = IsActive() && !ShopManager::IsAlreadyBought(*m_storeItem);
    SetActive(isShown);
    if (isShown)
        FillInfo();
}

void ShopItemCard::FastInit(const StoreItemMetaVask& item)
{
    m_storeItem = &item;
    SetActive(true);
    FillInfo();
}

void ShopItemCard::SetActive(bool shown)
{
    // The object changes before the event is raised. ShopItemCardsPanel looks at activeSelf in its
    // handler and would otherwise still count this card as shown.
    object().SetActive(shown);
    if (!shown)
        CloseEvent.Raise();
}

// What it shows

// The colour of the card rises with what the item is worth.
static int RarityOfStoreItem(const StoreItemMetaVask& item)
{
    constexpr int byBonusPriority[] = {0, 2, 3, 5, 4, 4};
    if (item.itemType == StoreItemType::Soft || item.itemType == StoreItemType::Hard || item.itemType == StoreItemType::TimedEvent)
        return byBonusPriority[std::clamp(item.bonusPriority, 0, 5)];
    // Here the local id stands in for the bonus priority. An item id of 503 gives 503 % 100 - 1 =
    // 2 and so rarity 3; an id that ends in 00 gives -1, which the clamp raises to 0.
    if (item.itemType == StoreItemType::Fuel || item.IsRewardItem())
        return byBonusPriority[std::clamp(ShopItemCard::GetCardLocalId(item), 0, 3)];
    return item.IsSpecialOffer() ? 5 : 2;
}

void ShopItemCard::FillInfo()
{
    const auto show = [](Text& text, const std::string& words)
    {
        text.SetText(words);
        // A text without words is switched off as a whole, and on again when a later fill has
        // words for it.
        text.object().SetActive(!words.empty());
    };
    show(*m_nameText, m_storeItem->isNameVisible ? LocDB::Get(m_storeItem->name) : "");
    show(*m_descriptionText, m_storeItem->isDescriptionVisible ? Description() : "");
    show(*m_amountsText, Amounts());
    m_itemImage->sprite = Picture();
    m_itemImage->SetEnabled(m_itemImage->sprite != nullptr);
    m_price->SetPrice(Price());
    // The sticker is optional in the layout, so the reference may be empty.
    if (m_bonusSticker)
        m_bonusSticker->Setup(*m_storeItem);

    const int rarity = RarityOfStoreItem(*m_storeItem);
    Get<RarityFrame>()->SetRarity(rarity);
    m_glow->SetColor(StyleColor(fmt::format("rarity{}", rarity)));
}

SpriteRef ShopItemCard::Picture() const
{
    // The first match wins, so a pack with both a car and coins shows the car. A body kit is shown
    // by the car that it belongs to, and the type of the item counts only when nothing more
    // special is inside.
    const StoreItemMetaVask& item = *m_storeItem;
    if (item.carId != -1)
        return ResourcesUtils::GetCarIcon(CarIconType::Preview, item.carId);
    if (!item.bodyKits.empty())
        return ResourcesUtils::GetCarIcon(CarIconType::Preview, item.bodyKits.front().carId);
    if (const CarMechanicMetaVask* mechanic = UpgradeService::FindMechanicFromStoreItem(item))
        return ResourcesUtils::LoadSprite("Art/Mechanics/" + mechanic->icon);
    switch (item.itemType)
    {
    case StoreItemType::Soft:
    case StoreItemType::Reward: return ResourcesUtils::GetShopItemIcon(ShopItemIconType::Soft, GetCardLocalId(item));
    case StoreItemType::Hard: return ResourcesUtils::GetShopItemIcon(ShopItemIconType::Hard, GetCardLocalId(item));
    case StoreItemType::Fuel: return ResourcesUtils::GetShopItemIcon(ShopItemIconType::Fuel, GetCardLocalId(item));
    case StoreItemType::TimedEvent: return ResourcesUtils::GetShopItemIcon(ShopItemIconType::TimedEventHard, GetCardLocalId(item));
    default: return ResourcesUtils::LoadSprite("Art/Items/goldCase");
    }
}

std::string ShopItemCard::Description() const
{
    return LocDB::Get(m_storeItem->description);
}

std::string ShopItemCard::Amounts() const
{
    using enum StoreItemType;
    const StoreItemMetaVask& item = *m_storeItem;
    // These types list every amount above 0. The others list only their own kind: a Soft item with
    // 5000 coins and 10 gold shows just the 5000.
    const bool showsAll = item.itemType == Special || item.itemType == Reward || item.itemType == CrossPromo || item.itemType == TimedEvent;
    const struct { StoreItemType type; const char* icon; int amount; } kinds[] = {
        {Soft, UIUtils::SOFT_TAG, item.moneyBonus},
        {Hard, item.itemType == TimedEvent ? "<sprite name=\"event_hard\">" : UIUtils::GOLD_TAG, item.goldBonus},
        {Fuel, UIUtils::FUEL_TAG, item.fuelBonus},
    };
    std::vector<std::string> amounts;
    for (const auto& kind : kinds)
        if (kind.amount > 0 && (showsAll || item.itemType == kind.type))
            amounts.push_back(fmt::format("{} {}{}", kind.icon, plusPrefix ? "+" : "", FormatCash(kind.amount)));
    return Join("  ", amounts);
}

ShownPrice ShopItemCard::Price() const
{
    const int cost = ClampAmount(PurchaseableStoreItem{m_storeItem}.GoldPrice());
    switch (m_storeItem->costType)
    {
    case CostType::RealMoney: return {nullptr, PurchaseService::GetLocalizedPriceString(m_storeItem->storeItemId)};
    case CostType::Gold:
    // The price carries whether the player can pay it now, which OnBuyFailed asks for again.
    case CostType::GoldAndFree: return ShownPrice::Gold(cost, MoneyManager::main().IsEnoughHard(cost));
    case CostType::Ads: return {ShownPrice::Advert().icon, LocDB::Get("#shop_watch")};
    case CostType::Free: return {nullptr, LocDB::Get("#shop_free")};
    default: return {nullptr, LocDB::Get("#ui_get")};
    }
}

void ShopItemCard::SetUsable(bool usable)
{
    m_face->alpha = usable ? 1 : 0.3f;
}

// Buying

void ShopItemCard::OnBuy()
{
    const Ref<ShopItemCard> card = *this;              // it may be gone before the purchase ends
    Statistics::AddOneRequestedPurchase(*m_storeItem, UIShopContext::lastReason());
    PurchaseableStoreItem unit{m_storeItem, m_metaInfo};
    unit.shownGold = unit.GoldPrice();
    ShopManager::Buy(unit, [card](auto&) { if (card) card->OnBuySuccess(); }, [card](auto&) { if (card) card->OnBuyFailed(); }, true);
}

void ShopItemCard::OnBuySuccess()
{
    m_bonusesGiven = true;
    // Other items leave the card in place, to be brought up to date by the next Link.
    if (m_storeItem->isOneTimerOffer)
        SetActive(false);
}

void ShopItemCard::OnBuyFailed()
{
    // The price is worked out anew, so the test goes by the gold that the player has at this
    // moment. A card that is out of sight by then opens nothing over the current screen.
    if (!Price().affordable && object().activeInHierarchy())
        UIShopContext::Show(StoreItemType::Hard, ShopEnteredReasonType::FuelBuying, false);
}
