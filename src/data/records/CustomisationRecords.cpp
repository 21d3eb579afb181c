/*
 * Describes parts, rims, kits and their locks field by field, and answers whether a part may go on
 * a car and which parts a kit starts with. The descriptions follow the inheritance: price, then id
 * and lock, then what parts have in common, so a shared field is listed once, at the level that
 * declares it. The checks on parts build on one another, from a lookup of one id up to the full
 * test for a slot. They change nothing and keep no state.
 */
#include "data/records/CustomisationRecords.h"
#include "engine/Describe.h"
#include <algorithm>

DESCRIBE_ENUM(BodyPartType, Chassis, BumperFront, BumperRear, Skirts, Doors, Roof, Mirrors, Bonnet, Trunk, Spoiler, LightsFront,
              LightsRear, Exhaust, Cage, Suspension, Interior, SeatLeft, SeatRight, SteeringWheel, Handbrake, Shifter,
              Dashboard, Rim, Tire);
DESCRIBE_ENUM(AvailableWheelAxles, All, Front, Rear);
DESCRIBE_ENUM(WheelAxles, Front, Rear);
DESCRIBE_ENUM(CarPaintType, Solid, Metallic, Candy, Pearlescent, Matte, Chrome, Satin, Normal);
DESCRIBE_ENUM(CurrencyType, None, Soft, Hard, Fuel, VideoAds, EP);
DESCRIBE_ENUM(CustomizationManufacturers, BashBar, CBW, Custom, Cute, DMaster, IReady, Missile, Mono, ProFlow, RCorp, ReRezo,
              RNT, SchprothRacing, SharkNose, SlidePerformance, Stock, StreetX, Toccata);
DESCRIBE_ENUM(BlockType, None, Level, Custom, Manual, Rating, StageId, ShopId);

DESCRIBE(Blocker, STORED_AS("SharedConfigs.Blocker"), FIELD(blockType), FIELD(key), FIELD(data));
DESCRIBE(BaseSellableItem, STORED_AS("SharedConfigs.BaseSellableItem"), FIELD(cost), FIELD(currencyType));
DESCRIBE(BaseBlockableItem, STORED_AS("SharedConfigs.BaseBlockableItem"), BASE(BaseSellableItem), FIELD(id), FIELD(blocker));
// ownerId is marked apart from the other fields because whoever lists the part sets it.
DESCRIBE(BasePartItem, STORED_AS("Customization.BasePartItem"), BASE(BaseBlockableItem), FIELD(installationCost),
         FIELD(defaultLocked), FIELD_ONLY_READ(ownerId));
DESCRIBE(BodyPartHolder, FIELD(type), FIELD(id));
DESCRIBE(BodyPartItem, STORED_AS("SharedConfigs.BodyPartItem"), BASE(BasePartItem), FIELD(name), FIELD(description), FIELD(icon),
         FIELD(manufacturer), FIELD(prefab), FIELD(partType), FIELD(linkedParts), FIELD(exceptedParts), FIELD(paintable));
DESCRIBE(WheelPartItem, BASE(BasePartItem), FIELD(name), FIELD(icon), FIELD(prefab), FIELD(axle), FIELD(wheelRimId));
DESCRIBE(BodyKitPartItem, STORED_AS("SharedConfigs.BodyKitPartItem"), FIELD(id), FIELD(sort));
DESCRIBE(BodyKitWheelCategory, STORED_AS("SharedConfigs.BodyKitWheelCategory"), FIELD(categoryKey), FIELD(wheelParts));
// A kit derives from BaseBlockableItem and not from BasePartItem, so it lists installationCost and
// defaultLocked itself.
DESCRIBE(BodyKitItem, STORED_AS("SharedConfigs.BodyKitItem"), BASE(BaseBlockableItem), FIELD(bodyParts), FIELD(wheelCategories),
         FIELD(defaultBodyParts), FIELD(defaultWheelParts), FIELD(name), FIELD(icon), FIELD(manufacturer), FIELD(frontAxleWidth),
         FIELD(rearAxleWidth), FIELD(baseVerticalOffset), FIELD(sort), FIELD(installationCost), FIELD(defaultLocked),
         FIELD(installationCurrencyType), FIELD(carId));

static bool Contains(const std::vector<int>& ids, int id)
{
    return std::ranges::find(ids, id) != ids.end();
}

bool BodyPartItem::IsExceptedPart(int partId) const
{
    return Contains(exceptedParts, partId);
}

bool BodyPartItem::IsPartConflictWithCurrentParts(std::span<const BodyPartHolder> currentParts) const
{
    // Only this part's own list is consulted. If part 5 excludes 8 but 8 does not exclude 5, the
    // conflict shows when 5 is tested against a car with 8, and not the other way round. With no
    // current parts there is no conflict.
    return std::ranges::any_of(currentParts, [this](const BodyPartHolder& part) { return IsExceptedPart(part.id); });
}

bool BodyPartItem::IsSuitableForCurrentType(BodyPartType type, std::span<const BodyPartHolder> currentParts) const
{
    // Of the locks only Manual rules a part out here. One locked by level or rating still passes,
    // so a caller that needs it unlocked must check that separately.
    return type == partType && GetBlockType() != BlockType::Manual && !IsPartConflictWithCurrentParts(currentParts);
}

bool BodyKitItem::IsDefaultBodyPart(int partId) const
{
    return Contains(defaultBodyParts, partId);
}

std::vector<BodyKitPartItem> BodyKitItem::GetDefaultBodyParts() const
{
    std::vector<BodyKitPartItem> parts;
    // The result keeps the order of bodyParts, and a default id that the kit does not list is
    // dropped: parts 3, 7, 9 with defaults 9, 3, 12 give 3, 9.
    std::ranges::copy_if(bodyParts, std::back_inserter(parts), [this](const BodyKitPartItem& part) { return IsDefaultBodyPart(part.id); });
    return parts;
}
