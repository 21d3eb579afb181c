/*
 * Decides whether a kit, part or rim is open to the player, what it costs, and carries out the
 * purchase. StateOf and TryBuy both take the price from FullCostOf, so what is offered and what is
 * charged agree. Linked parts are worked out against the saved look, not against what the car is
 * trying on. Both purchases take the money as their last check, and only then change ownership,
 * records or colour.
 */
#include "garage/styling/CustomizationTrade.h"
#include "campaign/Campaign.h"
#include "campaign/StageUtils.h"
#include "carmodel/CarModel.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/texts/FormatText.h"
#include "data/texts/LocDB.h"
#include "economy/Amounts.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "foundation/Texts.h"
#include "garage/Garage.h"
#include "persistence/Persistence.h"
#include "services/Analytics.h"
#include "services/Statistics.h"
#include "store/Store.h"

// Locks

// The id of a stage is that of its chapter and two digits more.
static std::string StageLockText(const std::string& data)
{
    // "1203" is stage 3 of chapter 12. Ids from 99900 to 99999 would give chapter 999 by that rule
    // but belong to chapter 5000, so 99904 is its stage 4.
    constexpr int firstLesson = 99900, lastLesson = 99999, firstChapter = 5000;
    // Decided by the first character before any parsing, so "705" is an event and not stage 5 of
    // chapter 7.
    if (data.starts_with('7'))
        return LocDB::Get("#ui_gBodyKits_Locked_Event");
    const std::optional<int> stageId = TryParseInt(data);
    if (!stageId)
        return LocDB::Get("#ui_locked");
    const int chapterId = *stageId >= firstLesson && *stageId <= lastLesson ? firstChapter : *stageId / 100;
    return FormatText(LocDB::Get("#ui_gBodyKits_Locked_Chapter"), CampaignsIds::ChapterIdToOrderInCampaign(chapterId), *stageId % 100);
}

bool CustomizationLocks::IsBlocked(int carId, const std::optional<Blocker>& blocker)
{
    if (!blocker)
        return false;
    // Data that is not a number has different results: a rating then blocks nothing, while a stage
    // or an offer stays blocked.
    const std::optional<int> number = TryParseInt(blocker->data);
    switch (blocker->blockType)
    {
    case BlockType::Rating:
        // Reaching the rating is enough: with 500 required, a car rated 500 is not blocked.
        return number && *number > Service<UpgradeService>().GetOveralCarRating(carId, true);
    case BlockType::StageId:
        return !number || !StageUtils::IsStageCompleted(*number);
    case BlockType::Custom:
    case BlockType::ShopId:
    {
        const StoreItemMetaVask* offer = number ? BaseModel::GetById<StoreItemMetaVask>(*number) : nullptr;
        // An offer that cannot be found keeps the item blocked.
        return !offer || SpecialOffersManager::IsOfferAvailable(*offer);
    }
    default:
        return false;
    }
}

bool CustomizationLocks::IsLocked(int carId, const CustomizationItem& item)
{
    return !CarCustomization::IsItemOwned(carId, item) && IsBlocked(carId, BaseOf(item).blocker);
}

std::string CustomizationLocks::GetLocalizedBlockReasonByBlocker(const std::optional<Blocker>& blocker)
{
    switch (blocker ? blocker->blockType : BlockType::None)
    {
    case BlockType::Rating: return FormatText(LocDB::Get("#ui_gBodyKits_Locked_Level"), blocker->data);
    case BlockType::StageId: return StageLockText(blocker->data);
    case BlockType::ShopId: return LocDB::Get("#ui_gBodyKits_Locked_SpecialOffer");
    default: return LocDB::Get("#ui_locked");
    }
}

// Prices

std::optional<CustomizationBuyButtonState> CustomizationTrade::StateOf(int carId, const CustomizationItem& item)
{
    using enum CustomizationBuyButtonState;
    // The order matters: an installed item is Installed whatever its lock or price says, and a
    // lock is looked at before the price.
    if (CarCustomization::IsItemInstaled(carId, item))
        return Installed;
    // A shop item counts as NotBought although it is locked, since its lock is a purchase in the
    // store.
    if (CustomizationLocks::IsLocked(carId, item))
        return IsSoldInShop(item) ? NotBought : Locked;
    // A negative cost marks an item that is not for sale; a player who owns it can still use it.
    if (OwnCostOf(carId, item) < 0 && !CarCustomization::IsItemOwned(carId, item))
        return std::nullopt;
    // An owned part can be NotBought too, when it needs linked parts that still have to be paid
    // for.
    return FullCostOf(carId, item) > 0 ? NotBought : Available;
}

CostType CustomizationTrade::GetCostTypeByCurrencyType(CurrencyType currency)
{
    // Every currency other than None and Hard counts as soft money.
    return currency == CurrencyType::None ? CostType::Free : currency == CurrencyType::Hard ? CostType::Gold : CostType::Soft;
}

int CustomizationTrade::OwnCostOf(int carId, const CustomizationItem& item)
{
    return std::holds_alternative<WheelPartItem>(item) ? CarCustomization::rimConfig()->GetWheelCostForCar(carId) : BaseOf(item).cost;
}

static std::vector<BodyPartItem> LinkedToSavedParts(const BodyPartItem& part, int carId)
{
    // Taken from the saved setup, so parts that are only being tried on do not change the price.
    const std::vector<BodyPartHolder> saved = CarCustomization::GetCustomizationCarPrefs(carId).currentVisualSetup.bodyParts;
    return CarCustomization::GetRequiredLinkedParts(part, carId, saved);
}

int CustomizationTrade::GetPartCostWithLinkedParts(const BodyPartItem& part, int carId)
{
    int cost = part.cost;
    // Linked parts the player owns are free; the others are converted into the currency of the
    // chosen part, because the sum is paid in that one.
    for (const BodyPartItem& linked : LinkedToSavedParts(part, carId))
        if (!CarCustomization::IsItemOwned(carId, linked))
            cost = AddAmounts(cost, IGameMoney::ConvertMoney(linked.cost, CostTypeOf(linked), CostTypeOf(part)));
    return cost;
}

int CustomizationTrade::FullCostOf(int carId, const CustomizationItem& item)
{
    const auto* part = std::get_if<BodyPartItem>(&item);
    const int cost = part ? GetPartCostWithLinkedParts(*part, carId) : OwnCostOf(carId, item);
    // The sum with linked parts includes the part's own cost, which is taken off again for an
    // owner. A part of 300 with a missing linked part of 200 costs 500, or 200 if the part itself
    // is owned; with both owned it is 0.
    return CarCustomization::IsItemOwned(carId, item) ? cost - OwnCostOf(carId, item) : cost;
}

bool CustomizationTrade::CanAfford(CostType costType, int cost)
{
    const IGameMoney& wallet = MoneyManager::main();
    // Only gold and soft money are weighed; for Free the answer is false whatever the cost.
    return costType == CostType::Gold ? wallet.totalHard() >= cost : costType == CostType::Soft && wallet.totalSoft() >= cost;
}

// A rim names its store item by the product's id, a kit or a part by the record's.
const StoreItemMetaVask* CustomizationTrade::FindStoreItem(const CustomizationItem& item)
{
    if (!IsSoldInShop(item))
        return nullptr;
    // Relies on the check above: an item whose block type is ShopId must carry a blocker.
    const std::string& name = BaseOf(item).blocker->data;
    // A name that is not a number parses to an empty optional, which equals no record id, so such
    // a kit or part finds nothing.
    for (const StoreItemMetaVask& offer : BaseModel::QueryAll<StoreItemMetaVask>())
        if (offer.itemType == StoreItemType::BodyKits &&
            (std::holds_alternative<WheelPartItem>(item) ? offer.storeItemId == name : offer.id() == TryParseInt(name)))
            return &offer;
    return nullptr;
}

// Purchases

bool CustomizationTrade::TryBuy(int carId, const CustomizationItem& item)
{
    // Worked out before anything is added to the player's items, since ownership lowers the price.
    const int cost = FullCostOf(carId, item);
    // An owned item is refused only when nothing is left to pay; one that lacks linked parts goes
    // through. The payment stands last, so a refusal for any other reason takes no money.
    if ((CarCustomization::IsItemOwned(carId, item) && cost == 0) || CustomizationLocks::IsLocked(carId, item) ||
        !MoneyManager::main().Sub(CostTypeOf(item), cost))
        return false;

    if (const auto* wheel = std::get_if<WheelPartItem>(&item))
    {
        CarCustomization::AddOwnedWheel(*wheel, carId);
        CarCustomization::TryInstall(carId, *wheel);
    }
    else if (const auto* kit = std::get_if<CarBodyKitItem>(&item))
    {
        CarCustomization::AddOwnedBodyKit(*kit);
        CarCustomization::TryInstall(carId, *kit);
        RezoAnalyticsEventHandler::OnCarBodyKitPurchased(ToString(kit->manufacturer));
    }
    else
    {
        // Collected before ownership changes. The chosen part is put at the front, where the
        // analytics call below looks for its manufacturer.
        std::vector<BodyPartItem> parts = LinkedToSavedParts(std::get<BodyPartItem>(item), carId);
        parts.insert(parts.begin(), std::get<BodyPartItem>(item));
        CarCustomization::AddOwnedBodyParts(parts, carId);
        const int kitId = CarCustomization::GetCustomizationCarPrefs(carId).currentVisualSetup.bodyKitId;
        // If the saved kit cannot be found, the purchase stands and just goes unreported.
        if (const std::optional<CarBodyKitItem> worn = CarCustomization::GetBodyKitItem(carId, kitId))
            RezoAnalyticsEventHandler::OnCarBodyPartPurchased(ToString(worn->manufacturer), ToString(parts.front().manufacturer));
    }
    return true;
}

bool CustomizationTrade::TryBuyPaint(const CarColorMetaVask& paint)
{
    CarSelection& garage = CarSelection::Get();
    const PlayerCarMetaVask* car = garage.GetCurrentCarMeta();
    const Color color = paint.color;
    // The charge comes last, so a missing car or a colour already on it costs nothing.
    if (!car || color == garage.lastPaintedColor || !MoneyManager::main().SubSoft(garage.GetCurrentCarColorCost(&paint)))
        return false;
    // From here on this is the colour the paint screen restores when it closes.
    garage.lastPaintedColor = color;
    Statistics::SetCustomizationColor(car->id(), fmt::format("{}: RGBA({:.3f}, {:.3f}, {:.3f}, {:.3f})", paint.id(), color.r, color.g,
                                                             color.b, color.a));
    PlayerCarsSaveData& cars = Record<PlayerCarsSaveData>();
    cars.GetOrCreateCarPrefs(car->id(), true)->SetCustomColor(&paint);
    cars.Save();
    // Asked for only after the new colour is in the saved record.
    Service<CarPreviews>().UpdatePreview(car);
    return true;
}
