/*
 * Describes the paint records and enums by field and name, turns car parts into category keys, and
 * prices a paint. Materials and body parts use the enum's name as text, while wheel and suspension
 * parts go through a switch to the constants in PaintCategoryKeys. A price is the item's own cost
 * times two coefficients, rounded to a whole number.
 */
#include "data/spare/Paints.h"
#include "engine/Describe.h"
#include <cmath>

DESCRIBE_ENUM(WheelPaintPart, SpokeFront, SpokeRear, RimFront, RimRear);
DESCRIBE_ENUM(SuspensionPaintPart, Arm, Rack, Spring, BrakeCaliper);
DESCRIBE_ENUM(CarWheelPartType, Rim, Tire, BrakeRotor, BrakeCaliper);
DESCRIBE_ENUM(CarWheelPaintPart, Spoke, Rim);

DESCRIBE(BasePaintItem, STORED_AS("SharedConfigs.BasePaintItem"), BASE(BaseBlockableItem), FIELD(sort));
DESCRIBE(PaintItem, STORED_AS("SharedConfigs.PaintItem"), BASE(BasePaintItem), FIELD(hsb));
DESCRIBE(CustomPaintItem, STORED_AS("SharedConfigs.CustomPaintItem"), BASE(BasePaintItem));

std::string CarPaintMaterials::GetName(CarPaintType material)
{
    return ToString(material);
}

// Gives the same texts as GetName, one for each material in the order given, so a place in the
// result matches the same place in the input.
std::vector<std::string> CarPaintMaterials::GetLocalizedNames(std::span<const CarPaintType> materials)
{
    std::vector<std::string> names;
    for (const CarPaintType material : materials)
        names.push_back(GetName(material));
    return names;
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
    // Reached just for a number outside the enum, such as one cast from an int. A new part needs
    // its own case above, or it gets this empty key.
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

int BasePaintItem::CalculateCost(float categoryCoefficient, float materialCoefficient) const
{
    // Rounds to the nearest whole number, and in the default rounding mode an exact half goes to
    // the even side: a cost of 5 with coefficients 0.5 and 1 gives 2.5 and so 2, while 7 gives 3.5
    // and so 4.
    return int(std::nearbyint(float(cost) * categoryCoefficient * materialCoefficient));
}
