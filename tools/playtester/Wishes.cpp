/*
 * Adds up what the player could still get and what it would cost. AllWishes takes the cars he does
 * not own, then asks for each kind of extra what his own cars lack, and last the locked roads. The
 * helpers for extras add to a wish they are handed, and one that is still at count 0 is dropped.
 * Describe sums neighbours of one kind into a line, so it depends on the order in which AllWishes
 * lists them.
 */
#include "playtester/Wishes.h"
#include "campaign/Campaign.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/cars/CarDrawingsAndPartsUtils.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/upgrades/UpgradeService.h"
#include "foundation/Numbers.h"
#include "garage/Garage.h"
#include "garage/styling/CustomizationTrade.h"
#include "persistence/Persistence.h"

namespace
{
// Whatever is not Gold lands in the coins, so WishRoads has to sort out RealMoney before it calls
// this.
void Price(Wish& wish, CostType type, int cost)
{
    (type == CostType::Gold ? wish.gold : wish.coins) += cost;
}

void WishCars(std::vector<Wish>& wishes)
{
    for (const PlayerCarMetaVask* car : CarServiceManager::allVisibleCars())
        if (!CarServiceManager::IsCarOwned(car->id()))
        {
            // The reference holds until the vector grows again, so it must not outlive this round.
            // The count keeps its default of 1.
            Wish& wish = wishes.emplace_back("cars", car->name);
            // A car that is won by drawings gets no price in money. The max keeps a negative
            // remainder from lowering the sum of the others.
            if (CarDrawingsAndPartsUtils::IsForDrawings(car->id()))
                wish.drawings = std::max(CarDrawingsAndPartsUtils::RemainedDrawingsCount(car->id()), 0);
            else
                Price(wish, car->IsHardCashOnly() ? CostType::Gold : CostType::Soft, car->GetHardOrSoftCost());
        }
}

void WishParts(const PlayerCarMetaVask& car, Wish& wish)
{
    UpgradeService& workshop = Service<UpgradeService>();
    // Goes from the level after the installed one up to the highest. With level 2 installed and a
    // maximum of 5 it would add the costs of levels 3, 4 and 5 and raise the count by 3; a
    // finished part adds nothing.
    for (const UpgradeName kind : availableUpgradeNames)
        for (int level = workshop.GetInstalledUpgradeLevel(car.id(), kind) + 1; level <= UpgradeService::MAX_UPGRADE_LEVEL; ++level, ++wish.count)
            wish.coins += workshop.GetUpgradeCost(kind, level, car.id());
}

void WishItem(const PlayerCarMetaVask& car, Wish& wish, const CustomizationItem& item)
{
    const int cost = CustomizationTrade::OwnCostOf(car.id(), item);
    // Leaving early keeps the wish untouched, so a car that lacks nothing ends with count 0. Items
    // without a cost of their own are not counted.
    if (cost <= 0 || CustomizationTrade::IsSoldInShop(item) || CarCustomization::IsItemOwned(car.id(), item))
        return;
    ++wish.count;
    Price(wish, CustomizationTrade::CostTypeOf(item), cost);
}

void WishKits(const PlayerCarMetaVask& car, Wish& wish)
{
    const auto config = CarCustomization::GetConfig(car.id());
    // A car without a config has no kits. The two arms make this expression a temporary vector,
    // which the loop keeps alive, so `kit` stays valid.
    for (const CarBodyKitItem& kit : config ? config->bodyKits : std::vector<CarBodyKitItem>())
        if (kit.GetBlockType() != BlockType::Manual)
            WishItem(car, wish, kit);
}

void WishBodyParts(const PlayerCarMetaVask& car, Wish& wish)
{
    const auto config = CarCustomization::GetConfig(car.id());
    for (const BodyPartItem& part : config ? config->bodyParts : std::vector<BodyPartItem>())
        WishItem(car, wish, part);
}

void WishRims(const PlayerCarMetaVask& car, Wish& wish)
{
    // The list is the same for all cars but ownership is asked for each, so one rim can be counted
    // for several cars.
    for (const WheelPartItem& rim : CarCustomization::rimConfig()->wheelParts)
        WishItem(car, wish, rim);
}

void WishPaint(const PlayerCarMetaVask& car, Wish& wish)       // paints are not kept, so he wants one for a car that never had any
{
    if (!car.paintable || Record<PlayerCarsSaveData>().GetCarPrefs(car.id(), true)->customColorId != -1)
        return;
    // Reckons with the dearest paint, so the sum is an upper bound. There must be at least one
    // colour, since the maximum of an empty range is undefined.
    const CarColorMetaVask& dearest = std::ranges::max(BaseModel::QueryAll<CarColorMetaVask>(), {}, &CarColorMetaVask::coinsCost);
    wish.count = 1;
    // Rounded to the nearest coin: 1.1 times 999 gives 1099, where a plain cast would cut it to
    // 1098.
    wish.coins = std::lrint(CarSelection::GetCarColorCostMultiplier(car.id()) * float(dearest.coinsCost));
}

// The order here is the order of the lines in Describe. A function added to it must raise `count`
// for what it finds, or its wish is dropped.
const struct { const char* kind; void (*add)(const PlayerCarMetaVask& car, Wish& wish); } wishesForEachCar[] = {
    {"parts", WishParts}, {"kits", WishKits}, {"body parts", WishBodyParts}, {"rims", WishRims}, {"paint", WishPaint},
};

void WishRoads(std::vector<Wish>& wishes)
{
    for (const FreeRaceInfo* race : FreeRaceManager::GetFreeRaceInfos())
        if (race->IsLocked() && race->raceMeta.costType != CostType::RealMoney)
            Price(wishes.emplace_back("roads", race->GetName()), race->raceMeta.costType, race->raceMeta.costValue);
    for (const FreeRideInfo& road : FreeRideManager::GetFreeRideInfos())
        if (FreeRideManager::IsLocked(road.order) && road.raceMeta->costType != CostType::RealMoney)
            Price(wishes.emplace_back("roads", LocDB::Get("#ui_freeRide_" + road.stringId)), road.raceMeta->costType, road.raceMeta->costValue);
}
}

std::vector<Wish> AllWishes()
{
    std::vector<Wish> wishes;
    WishCars(wishes);
    // Kinds outside, cars inside: this keeps the wishes of one kind together. The other way round
    // Describe would write a line for each car and kind.
    for (const auto& [kind, add] : wishesForEachCar)
        for (const PlayerCarMetaVask* car : CarServiceManager::GetAllOwnedCarsMeta())
        {
            // Starts at 0 instead of the default 1, because the functions count upwards.
            Wish wish{.kind = kind, .name = car->name, .count = 0};
            add(*car, wish);
            if (wish.count > 0)
                wishes.push_back(wish);
        }
    WishRoads(wishes);
    return wishes;
}

std::string DescribePrice(int64_t coins, int64_t gold, int drawings)
{
    std::string price;
    const auto add = [&price](int64_t amount, const char* unit)
    {
        // Amounts of 0 are left out: no coins, 5 gold and 2 drawings read "5 gold, 2 drawings".
        if (amount != 0)
            price += fmt::format("{}{} {}", price.empty() ? "" : ", ", FormatCash(amount), unit);
    };
    add(coins, "coins");
    add(gold, "gold");
    add(drawings, "drawings");
    return price.empty() ? "nothing" : price;
}

std::string Describe(const std::vector<Wish>& wishes)
{
    std::string lines;
    // The inner loop moves `i` on. It takes at least one wish, since the first is of its own kind,
    // so this loop ends.
    for (size_t i = 0; i < wishes.size();)
    {
        const char* kind = wishes[i].kind;
        Wish sum{.kind = kind, .count = 0};
        std::string cars;
        // Compares the letters, not the pointers, as equal literals need not share an address.
        for (; i < wishes.size() && wishes[i].kind == std::string_view(kind); ++i)
        {
            const Wish& wish = wishes[i];
            sum.count += wish.count;
            sum.coins += wish.coins;
            sum.gold += wish.gold;
            sum.drawings += wish.drawings;
            if (kind == std::string_view("cars"))
                cars += fmt::format("{}{}, {}", cars.empty() ? ": " : "; ", wish.name, DescribePrice(wish.coins, wish.gold, wish.drawings));
        }
        lines += fmt::format("        {:<10} {:>3} for {}{}\n", kind, sum.count, DescribePrice(sum.coins, sum.gold, sum.drawings), cars);
    }
    return lines;
}
