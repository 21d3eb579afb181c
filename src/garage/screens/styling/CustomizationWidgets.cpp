/*
 * Draws a kit, a body part or a rim as a tile or in the panel of the selected item, and carries
 * out its purchase. Tile and panel work out prices, locks and state when they are linked and do
 * not watch for changes, so their owner has to link them again after one. Confirm installs an
 * owned item, or hands one that is not bought to BuyCustomizationItem, which turns to the shop or
 * asks for coins or gold. Success comes back through a callback that raises ItemUpdatedEvent.
 */
#include "garage/screens/styling/CustomizationWidgets.h"
#include "audio/Audio.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/FormatText.h"
#include "data/texts/LocDB.h"
#include "economy/screens/NotEnoughMoney.h"
#include "economy/screens/items/UIModalBuyForCashContext.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIUtils.h"
#include "foundation/Lists.h"
#include "foundation/Numbers.h"
#include "foundation/Texts.h"
#include "store/PurchaseMetaInfo.h"

DESCRIBE(CustomizationBuyButton, STORED_AS("CustomizationBuyButton"));
TEMPLATE_COMPONENT(CustomizationBuyButton);
HANDLERS(CustomizationBuyButton, HANDLER(Confirm));

namespace
{
std::string ItemName(const CustomizationItem& item)
{
    return std::visit([](const auto& kind) { return LocDB::Get(kind.name); }, item);
}

std::string ItemKind(const CustomizationItem& item)
{
    // A body part is named after its slot and a rim after the Rim slot; what is left is a kit.
    if (const auto* part = std::get_if<BodyPartItem>(&item))
        return SlotTitle(part->partType);
    return std::holds_alternative<WheelPartItem>(item) ? SlotTitle(BodyPartType::Rim) : LocDB::Get("#styling_kit");
}

// As it looks on that car.
SpriteRef ItemPicture(int carId, const CustomizationItem& item)
{
    if (const auto* part = std::get_if<BodyPartItem>(&item))
        return ResourcesUtils::LoadSprite(fmt::format("UI/Cars/Parts/{}/{}/{}", ToString(part->partType), part->prefab, carId));
    if (const auto* wheel = std::get_if<WheelPartItem>(&item))
        return ResourcesUtils::LoadSprite(fmt::format("UI/Cars/Rims/{}/{}", wheel->prefab, carId));
    // Only a kit is left here, so the get cannot throw. One without an icon is shown by the small
    // icon of its car.
    const std::string& style = std::get<CarBodyKitItem>(item).icon;
    return style.empty() ? ResourcesUtils::GetCarIcon(CarIconType::Small, carId)
                         : ResourcesUtils::LoadSprite(fmt::format("UI/Cars/Kits/{}/{}", style, carId));
}

// A kit whose offer is over has a price of its own.
bool LeadsToShop(int carId, const CustomizationItem& item)
{
    // Parts and rims that the shop sells go there in any case. A kit goes there only while its
    // blocker holds; after that BuyCustomizationItem takes coins or gold for it.
    return CustomizationTrade::IsSoldInShop(item) &&
           (!std::holds_alternative<CarBodyKitItem>(item) || CustomizationLocks::IsBlocked(carId, BaseOf(item).blocker));
}

// Its price is the same for who owns some of its parts, so the question names what is new to him.
std::string WhatKitBrings(const CarBodyKitItem& kit)
{
    // Of the kit's default parts just those not yet owned are named: if two of five are new, the
    // question lists two slots.
    std::vector<std::string> slots;
    if (const auto config = CarCustomization::GetConfig(kit.carId))
        for (const BodyPartItem* part : config->GetBodyParts(kit.defaultBodyParts))
            if (!CarCustomization::IsItemOwned(kit.carId, *part))
                slots.push_back(SlotTitle(part->partType));
    return slots.empty() ? LocDB::Get("#styling_kit_brings_nothing") : FormatText(LocDB::Get("#styling_kit_brings"), Join(", ", slots));
}

void BuyItemInShop(int carId, const CustomizationItem& item, const std::function<void()>& onBought)
{
    const StoreItemMetaVask* offer = CustomizationTrade::FindStoreItem(item);
    if (!offer)
        return;
    // A rim is bought on the spot and installed when the purchase is done. For anything else the
    // shop is opened at the offer, and onBought is not called on that path.
    if (const auto* wheel = std::get_if<WheelPartItem>(&item))
    {
        // The rim is copied into the callback, since the caller's item may have changed or gone by
        // the time the shop answers.
        const auto install = [carId, wheel = *wheel, onBought](const PurchaseableStoreItem&)
        {
            CarCustomization::TryInstall(carId, wheel);
            onBought();
        };
        return ShopManager::Buy({offer, PurchaseMetaInfo::Create(carId)}, install, {}, true);
    }
    UIShopContext::Show(StoreItemType::Special, ShopEnteredReasonType::CustomizationBodyKit);
    UIShopContext::TryFocusItem(*offer);
}
}

std::string SlotTitle(BodyPartType slot)
{
    return LocDB::Get("#body_customization_" + ToLower(ToString(slot)));
}

void BuyCustomizationItem(int carId, const CustomizationItem& item, std::function<void()> onBought)
{
    if (LeadsToShop(carId, item))
        return BuyItemInShop(carId, item, onBought);

    const bool isKit = std::holds_alternative<CarBodyKitItem>(item);
    const CostType costType = CustomizationTrade::CostTypeOf(item);
    // Captures by value, because the dialog calls it after this function has returned and its
    // arguments are gone.
    const auto pay = [=]
    {
        // Any failure of TryBuy is taken as a lack of money: an item priced in Soft opens the Soft
        // part of the shop, any other the Hard part.
        if (CustomizationTrade::TryBuy(carId, item))
            return onBought();
        OfferTheShop(costType == CostType::Soft ? StoreItemType::Soft : StoreItemType::Hard,
                     isKit ? ShopEnteredReasonType::CustomizationBodyKit : ShopEnteredReasonType::CustomizationBodyPart);
    };
    const std::string question = isKit ? FormatText(LocDB::Get("#ui_gCustomization_Purchase_Description"), ItemName(item))
                                       : LocDB::Get("#ui_gCustomization_Purchase_Detail");
    // The first letter of the key's last word is Cyrillic, also in the texts.
    UIModalBuyForCashContext::Show(costType, CustomizationTrade::FullCostOf(carId, item), *ContextOwner::current(),
                                   "#ui_gCustomization_Purchase_Сonfirm", question, "#ui_ok", "#ui_cancel", pay)
        .ShowDescription(isKit ? WhatKitBrings(std::get<CarBodyKitItem>(item)) : "");
}

// A tile

void CustomizationTile::Link(int carId, const CustomizationItem& item)
{
    const bool isLocked = CustomizationLocks::IsLocked(carId, item);
    m_picture->sprite = ItemPicture(carId, item);
    m_picture->SetAlpha(isLocked ? 0.45f : 1);
    m_name->SetText(ItemName(item));
    m_lock->SetActive(isLocked);

    const auto say = [this](const std::string& text, const char* color)
    {
        m_state->SetText(text);
        m_state->SetColor(StyleColor(color));
    };
    const CostType costType = CustomizationTrade::CostTypeOf(item);
    // The tile shows the item's own cost, while the panel and the purchase question use
    // FullCostOf, so the two numbers can differ.
    const int cost = CustomizationTrade::OwnCostOf(carId, item);
    // The first match wins, so an item that is installed or owned says so even if it is locked. Of
    // the rest, a cost of 0 reads as free, and a cost below 0 or an item that leads to the shop
    // shows no text. Only then comes a price, coloured by whether the player can pay it.
    if (CarCustomization::IsItemInstaled(carId, item))
        say("<sprite name=\"tick\"> " + LocDB::Get("#ui_gCustomization_Installed"), "gain");
    else if (CarCustomization::IsItemOwned(carId, item))
        say(LocDB::Get("#ui_gCustomization_Owned"), "muted");
    else if (isLocked)
        say(CustomizationLocks::GetLocalizedBlockReasonByBlocker(BaseOf(item).blocker), "muted");
    else if (cost <= 0 || LeadsToShop(carId, item))
        say(cost == 0 ? LocDB::Get("#styling_free") : "", "muted");
    else
        say(fmt::format("{} {}", costType == CostType::Soft ? UIUtils::SOFT_TAG : UIUtils::GOLD_TAG, FormatCash(cost)),
            CustomizationTrade::CanAfford(costType, cost) ? "text" : "loss");
}

// The panel

void CustomizationBuyButton::Link(int carId, const CustomizationItem& item)
{
    using enum CustomizationBuyButtonState;
    // Confirm runs later and without arguments, so it acts on the car, item and state stored here.
    // If any of them changes, the panel has to be linked again.
    m_carId = carId;
    m_item = item;
    m_state = CustomizationTrade::StateOf(carId, item);
    object().SetActive(true);
    m_picture->sprite = ItemPicture(carId, item);
    m_kind->SetText(ItemKind(item));
    m_name->SetText(ItemName(item));
    m_buy->object().SetActive(m_state == NotBought);
    m_install->SetActive(m_state == Available);
    m_installed->SetActive(m_state == Installed);
    m_locked->SetActive(m_state == Locked);
    m_lockReason->SetText(CustomizationLocks::GetLocalizedBlockReasonByBlocker(BaseOf(item).blocker));
    // The panel is reused, so the badge of the last item is hidden first; ShowPrice fills it again
    // when the new item needs it.
    m_additionalParts->SetActive(false);
    if (m_state == NotBought)
        ShowPrice();
}

void CustomizationBuyButton::ShowPrice()
{
    const bool leadsToShop = LeadsToShop(m_carId, m_item);
    m_buy->SetLabel(LocDB::Get(leadsToShop ? "#shop_goto_shop" : "#ui_buy"));
    // The cost in coins or gold does not apply to what the shop sells, and the linked parts below
    // are not listed for it either.
    if (leadsToShop)
        return m_buy->HidePrice();

    const CostType costType = CustomizationTrade::CostTypeOf(m_item);
    const int cost = CustomizationTrade::FullCostOf(m_carId, m_item);
    const bool canAfford = CustomizationTrade::CanAfford(costType, cost);
    m_buy->SetPrice(costType == CostType::Soft ? ShownPrice::Coins(cost, canAfford) : ShownPrice::Gold(cost, canAfford));

    const auto* part = std::get_if<BodyPartItem>(&m_item);
    if (!part)
        return;
    const auto linked = CarCustomization::GetRequiredLinkedParts(*part, m_carId, CarCustomization::GetCurrentCarParts(m_carId));
    // One linked part that is not owned is enough for the badge, which then names all of them:
    // with the skirts owned and a bumper not, both appear. For an empty list all_of is true, so a
    // part without links gets no badge.
    if (!std::ranges::all_of(linked, [this](const BodyPartItem& other) { return CarCustomization::IsItemOwned(m_carId, other); }))
        m_additionalParts->Set("+ " + Join(", ", Map(linked, [](const BodyPartItem& other) { return SlotTitle(other.partType); })));
}

void CustomizationBuyButton::ResetState()
{
    // With no state neither branch of Confirm matches, so a key press does nothing while the panel
    // is hidden.
    m_state.reset();
    object().SetActive(false);
}

void CustomizationBuyButton::Confirm()
{
    const auto updated = [panel = Ref<CustomizationBuyButton>(*this)]  // the shop may answer when the garage has gone
    {
        // The sound does not need the panel and plays even if that has gone; the event does need
        // it.
        SoundFxManager::PlayUI(SoundFxType::TuningChanged);
        if (panel)
            panel->ItemUpdatedEvent.Raise();
    };
    // Installed and Locked match neither branch, so pressing then has no effect. An install
    // reports at once, a purchase when and if it goes through.
    if (m_state == CustomizationBuyButtonState::NotBought)
        BuyCustomizationItem(m_carId, m_item, updated);
    else if (m_state == CustomizationBuyButtonState::Available && CarCustomization::TryInstall(m_carId, m_item))
        updated();
}
