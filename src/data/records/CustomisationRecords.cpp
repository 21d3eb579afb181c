#include "data/records/CustomisationRecords.h"
#include "engine/Describe.h"
#include <algorithm>
#include <cmath>

DESCRIBE_ENUM(BodyPartType, Chassis, BumperFront, BumperRear, Skirts, Doors, Roof, Mirrors, Bonnet, Trunk, Spoiler, LightsFront,
              LightsRear, Exhaust, Cage, Suspension, Interior, SeatLeft, SeatRight, SteeringWheel, Handbrake, Shifter,
              Dashboard, Rim, Tire);
DESCRIBE_ENUM(AvailableWheelAxles, All, Front, Rear);
DESCRIBE_ENUM(WheelAxles, Front, Rear);
DESCRIBE_ENUM(WheelPaintPart, SpokeFront, SpokeRear, RimFront, RimRear);
DESCRIBE_ENUM(CarWheelPartType, Rim, Tire, BrakeRotor, BrakeCaliper);
DESCRIBE_ENUM(CarWheelPaintPart, Spoke, Rim);
DESCRIBE_ENUM(SuspensionPaintPart, Arm, Rack, Spring, BrakeCaliper);
DESCRIBE_ENUM(CarPaintType, Solid, Metallic, Candy, Pearlescent, Matte, Chrome, Satin, Normal);
DESCRIBE_ENUM(BlockableGameFeatureType, None, Multiplayer, ClubContent, Trion, WorkshopVisual, WorkshopTuning, TimedEvents);
DESCRIBE_ENUM(CurrencyType, None, Soft, Hard, Fuel, VideoAds, EP);
DESCRIBE_ENUM(CustomizationManufacturers, BashBar, CBW, Custom, Cute, DMaster, IReady, Missile, Mono, ProFlow, RCorp, ReRezo,
              RNT, SchprothRacing, SharkNose, SlidePerformance, Stock, StreetX, Toccata);
DESCRIBE_ENUM(BlockType, None, Level, Custom, Manual, Rating, StageId, ShopId);

DESCRIBE(Blocker, STORED_AS("SharedConfigs.Blocker"), FIELD(blockType), FIELD(key), FIELD(data));
DESCRIBE(BaseSellableItem, STORED_AS("SharedConfigs.BaseSellableItem"), FIELD(cost), FIELD(currencyType));
DESCRIBE(BaseBlockableItem, STORED_AS("SharedConfigs.BaseBlockableItem"), BASE(BaseSellableItem), FIELD(id), FIELD(blocker));
DESCRIBE(BasePartItem, STORED_AS("Customization.BasePartItem"), BASE(BaseBlockableItem), FIELD(installationCost),
         FIELD(defaultLocked), FIELD_ONLY_READ(ownerId));
DESCRIBE(BodyPartHolder, FIELD(type), FIELD(id));
DESCRIBE(BodyPartItem, STORED_AS("SharedConfigs.BodyPartItem"), BASE(BasePartItem), FIELD(name), FIELD(description), FIELD(icon),
         FIELD(manufacturer), FIELD(prefab), FIELD(partType), FIELD(linkedParts), FIELD(exceptedParts), FIELD(paintable));
DESCRIBE(BodyKitPartItem, STORED_AS("SharedConfigs.BodyKitPartItem"), FIELD(id), FIELD(sort));
DESCRIBE(BodyKitWheelCategory, STORED_AS("SharedConfigs.BodyKitWheelCategory"), FIELD(categoryKey), FIELD(wheelParts));
DESCRIBE(BodyKitItem, STORED_AS("SharedConfigs.BodyKitItem"), BASE(BaseBlockableItem), FIELD(bodyParts), FIELD(wheelCategories),
         FIELD(defaultBodyParts), FIELD(defaultWheelParts), FIELD(name), FIELD(icon), FIELD(manufacturer), FIELD(frontAxleWidth),
         FIELD(rearAxleWidth), FIELD(baseVerticalOffset), FIELD(sort), FIELD(installationCost), FIELD(defaultLocked),
         FIELD(installationCurrencyType), FIELD(carId));
DESCRIBE(BasePaintItem, STORED_AS("SharedConfigs.BasePaintItem"), BASE(BaseBlockableItem), FIELD(sort));
DESCRIBE(PaintItem, STORED_AS("SharedConfigs.PaintItem"), BASE(BasePaintItem), FIELD(hsb));
DESCRIBE(CustomPaintItem, STORED_AS("SharedConfigs.CustomPaintItem"), BASE(BasePaintItem));

static bool Contains(const std::vector<int>& ids, int id)
{
    return std::ranges::find(ids, id) != ids.end();
}

static int SortOf(const std::vector<BodyKitPartItem>& parts, int id)
{
    const auto found = std::ranges::find(parts, id, &BodyKitPartItem::id);
    return found == parts.end() ? 0 : found->sort;
}

std::string CarPaintMaterials::GetName(CarPaintType material)
{
    return ToString(material);
}

std::vector<std::string> CarPaintMaterials::GetLocalizedNames(std::span<const CarPaintType> materials)
{
    std::vector<std::string> names;
    for (const CarPaintType material : materials)
        names.push_back(GetName(material));
    return names;
}

std::string_view CarPartTypes::GetTypeName(TypeID typeID)
{
    const auto found = std::ranges::find(typeNames, typeID, [](std::string_view name) { return TypeID(name); });
    return found == typeNames.end() ? std::string_view() : *found;
}

std::string PaintCategoryKeys::GetBodyKey(BodyPartType partType)
{
    return ToString(partType);
}

std::string PaintCategoryKeys::GetWheelKey(WheelPaintPart part)
{
    switch (part)
    {
    case WheelPaintPart::SpokeFront: return FrontSpokesKey;
    case WheelPaintPart::SpokeRear: return RearSpokesKey;
    case WheelPaintPart::RimFront: return FrontRimsKey;
    case WheelPaintPart::RimRear: return RearRimsKey;
    }
    return "";
}

std::string PaintCategoryKeys::GetSuspensionKey(SuspensionPaintPart part)
{
    switch (part)
    {
    case SuspensionPaintPart::Arm: return SuspensionArmKey;
    case SuspensionPaintPart::Rack: return SuspensionRackKey;
    case SuspensionPaintPart::Spring: return SuspensionSpringKey;
    case SuspensionPaintPart::BrakeCaliper: return BrakeCaliperKey;
    }
    return "";
}

bool Blocker::operator==(const Blocker& other) const
{
    return blockType == other.blockType && !key.empty() && key == other.key && !data.empty() && data == other.data;
}

bool BodyPartItem::IsLinkedPart(int partId) const
{
    return Contains(linkedParts, partId);
}

bool BodyPartItem::IsExceptedPart(int partId) const
{
    return Contains(exceptedParts, partId);
}

bool BodyPartItem::IsPartConflictWithCurrentParts(std::span<const BodyPartHolder> currentParts) const
{
    return std::ranges::any_of(currentParts, [this](const BodyPartHolder& part) { return IsExceptedPart(part.id); });
}

bool BodyPartItem::IsSuitableForCurrentType(BodyPartType type, std::span<const BodyPartHolder> currentParts) const
{
    return type == partType && GetBlockType() != BlockType::Manual && !IsPartConflictWithCurrentParts(currentParts);
}

bool BodyPartItem::PaintableCategory(BodyPartType partType)
{
    return partType != BodyPartType::LightsFront && partType != BodyPartType::LightsRear && partType != BodyPartType::Exhaust;
}

int BodyKitWheelCategory::GetWheelPartSort(int id) const
{
    return SortOf(wheelParts, id);
}

int BodyKitItem::GetBodyPartSort(int partId) const
{
    return SortOf(bodyParts, partId);
}

bool BodyKitItem::IsDefaultBodyPart(int partId) const
{
    return Contains(defaultBodyParts, partId);
}

bool BodyKitItem::IsDefaultWheelPart(int partId, WheelAxles axle) const
{
    const auto found = defaultWheelParts.find(axle);
    return found != defaultWheelParts.end() && found->second == partId;
}

std::vector<WheelAxles> BodyKitItem::AxlesOfDefaultWheelPart(int partId) const
{
    std::vector<WheelAxles> axles;
    for (const auto& [axle, id] : defaultWheelParts)
        if (id == partId)
            axles.push_back(axle);
    return axles;
}

std::vector<BodyKitPartItem> BodyKitItem::GetDefaultBodyParts() const
{
    std::vector<BodyKitPartItem> parts;
    std::ranges::copy_if(bodyParts, std::back_inserter(parts), [this](const BodyKitPartItem& part) { return IsDefaultBodyPart(part.id); });
    return parts;
}

BodyKitItem::WheelParts BodyKitItem::GetDefaultWheelParts() const
{
    WheelParts found;
    for (const BodyKitWheelCategory& category : wheelCategories)
        for (const BodyKitPartItem& wheel : category.wheelParts)
        {
            if (IsDefaultWheelPart(wheel.id, WheelAxles::Front))
                found.front = wheel;
            if (IsDefaultWheelPart(wheel.id, WheelAxles::Rear))
                found.rear = wheel;
        }
    return found;
}

int BasePaintItem::CalculateCost(float categoryCoefficient, float materialCoefficient) const
{
    return int(std::nearbyint(float(cost) * categoryCoefficient * materialCoefficient));
}
