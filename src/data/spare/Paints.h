/*
 * Sets out what can be painted on a car, which materials each kind of part offers, the text keys
 * of the paint categories, and the records of paints for sale. CarPaintMaterials and
 * PaintCategoryKeys hold constants and static helpers, with no state. The paint records build on
 * BaseBlockableItem and differ in currency and in whether they carry a colour of their own.
 */
#pragma once
// Paints for each piece of a car, from lists with prices. The game's cars have one colour, and that of their rims.
#include "data/records/CustomisationRecords.h"

// Paints.cpp lists the names of this and the next three enums again for DESCRIBE_ENUM, so a change
// here has to be made there too.
enum class WheelPaintPart : int { SpokeFront, SpokeRear, RimFront, RimRear };
enum class SuspensionPaintPart : int { Arm, Rack, Spring, BrakeCaliper };
enum class CarWheelPartType : int { Rim, Tire, BrakeRotor, BrakeCaliper };
enum class CarWheelPaintPart : int { Spoke, Rim };

struct CarPaintMaterials                   // offered for each kind of paint, in this order
{
    static constexpr CarPaintType Body[]{CarPaintType::Solid, CarPaintType::Metallic, CarPaintType::Matte,
                                         CarPaintType::Candy, CarPaintType::Chrome,   CarPaintType::Pearlescent};
    // The body's list with Satin put in after Matte, so from the fourth place on the same index
    // means another material in the two lists: index 3 is Satin here and Candy for the body.
    static constexpr CarPaintType Wheel[]{CarPaintType::Solid, CarPaintType::Metallic, CarPaintType::Matte,      CarPaintType::Satin,
                                          CarPaintType::Candy, CarPaintType::Chrome,   CarPaintType::Pearlescent};
    static constexpr CarPaintType Glass[]{CarPaintType::Normal, CarPaintType::Pearlescent};
    static constexpr CarPaintType Smoke[]{CarPaintType::Solid};
    static constexpr CarPaintType Suspension[]{CarPaintType::Solid};
    static constexpr CarPaintType Generic[]{CarPaintType::Solid};

    static std::string GetName(CarPaintType material);         // in English, whatever the language
    static std::vector<std::string> GetLocalizedNames(std::span<const CarPaintType> materials);
};

struct PaintCategoryKeys
{
    static constexpr const char* GlassesKey = "Glasses";
    static constexpr const char* SmokeKey = "Smoke";
    static constexpr const char* GenericKey = "Generic";
    // The words stand the other way round than in WheelPaintPart: SpokeFront has the key
    // "FrontSpokes". The enum's name therefore cannot serve as the key, and GetWheelKey maps the
    // one to the other.
    static constexpr const char *FrontRimsKey = "FrontRims", *FrontSpokesKey = "FrontSpokes";
    static constexpr const char *RearRimsKey = "RearRims", *RearSpokesKey = "RearSpokes";
    static constexpr const char *SuspensionArmKey = "SuspensionArm", *SuspensionRackKey = "SuspensionRack";
    static constexpr const char *SuspensionSpringKey = "SuspensionSpring", *BrakeCaliperKey = "BrakeCaliper";

    static std::string GetBodyKey(BodyPartType partType);
    static std::string GetWheelKey(WheelPaintPart part);
    static std::string GetSuspensionKey(SuspensionPaintPart part);
};

struct BasePaintItem : BaseBlockableItem
{
    static constexpr float DefaultCostCoefficient = 1;

    int sort = 0;

    // Runs before the constructor of a derived paint, so soft currency holds unless that
    // constructor sets another, as CustomPaintItem does.
    BasePaintItem() { currencyType = CurrencyType::Soft; }
    // With both coefficients left at 1 the result is the plain cost.
    int CalculateCost(float categoryCoefficient = DefaultCostCoefficient, float materialCoefficient = DefaultCostCoefficient) const;
};

struct PaintItem : BasePaintItem
{
    HSBColor hsb;
};

struct CustomPaintItem : BasePaintItem     // any colour the player likes
{
    CustomPaintItem() { currencyType = CurrencyType::Hard; }
};
