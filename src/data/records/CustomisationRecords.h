#pragma once
// What a car can be dressed with: body parts, kits, paints, their prices and locks.
#include "data/records/TypeID.h"
#include "foundation/Colors.h"
#include <array>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

enum class BodyPartType : int
{
    Chassis, BumperFront, BumperRear, Skirts, Doors, Roof, Mirrors, Bonnet, Trunk, Spoiler, LightsFront, LightsRear,
    Exhaust, Cage, Suspension, Interior, SeatLeft, SeatRight, SteeringWheel, Handbrake, Shifter, Dashboard, Rim, Tire,
};

enum class AvailableWheelAxles : int { All, Front, Rear };
enum class WheelAxles : int { Front, Rear };
enum class WheelPaintPart : int { SpokeFront, SpokeRear, RimFront, RimRear };
enum class CarWheelPartType : int { Rim, Tire, BrakeRotor, BrakeCaliper };
enum class CarWheelPaintPart : int { Spoke, Rim };
enum class SuspensionPaintPart : int { Arm, Rack, Spring, BrakeCaliper };
enum class CarPaintType : int { Solid, Metallic, Candy, Pearlescent, Matte, Chrome, Satin, Normal };
enum class BlockableGameFeatureType : int { None, Multiplayer, ClubContent, Trion, WorkshopVisual, WorkshopTuning, TimedEvents };
enum class CurrencyType : int { None, Soft, Hard, Fuel, VideoAds, EP };

enum class CustomizationManufacturers : int
{
    BashBar, CBW, Custom, Cute, DMaster, IReady, Missile, Mono, ProFlow, RCorp, ReRezo, RNT, SchprothRacing, SharkNose,
    SlidePerformance, Stock, StreetX, Toccata,
};

struct CarPaintMaterials                   // offered for each kind of paint, in this order
{
    static constexpr CarPaintType Body[]{CarPaintType::Solid, CarPaintType::Metallic, CarPaintType::Matte,
                                         CarPaintType::Candy, CarPaintType::Chrome,   CarPaintType::Pearlescent};
    static constexpr CarPaintType Wheel[]{CarPaintType::Solid, CarPaintType::Metallic, CarPaintType::Matte,      CarPaintType::Satin,
                                          CarPaintType::Candy, CarPaintType::Chrome,   CarPaintType::Pearlescent};
    static constexpr CarPaintType Glass[]{CarPaintType::Normal, CarPaintType::Pearlescent};
    static constexpr CarPaintType Smoke[]{CarPaintType::Solid};
    static constexpr CarPaintType Suspension[]{CarPaintType::Solid};
    static constexpr CarPaintType Generic[]{CarPaintType::Solid};

    static std::string GetName(CarPaintType material);         // in English, whatever the language
    static std::vector<std::string> GetLocalizedNames(std::span<const CarPaintType> materials);
};

struct CarPartTypes                        // of the car model
{
    static constexpr TypeID chassis{"chassis"}, bumperfront{"bumperfront"}, bumperrear{"bumperrear"}, skirts{"skirts"},
                            doors{"doors"}, roof{"roof"}, mirrors{"mirrors"}, bonnet{"bonnet"}, trunk{"trunk"},
                            spoiler{"spoiler"}, lightsfront{"lightsfront"}, lightsrear{"lightsrear"}, exhaust{"exhaust"},
                            cage{"cage"}, seatleft{"seatleft"}, seatright{"seatright"}, steeringwheel{"steeringwheel"},
                            handbrake{"handbrake"}, shifter{"shifter"}, dashboard{"dashboard"}, suspension{"suspension"},
                            blobshadow{"blobshadow"}, interior{"interior"}, cameras{"cameras"}, driver{"driver"};
    static constexpr std::array<std::string_view, 25> typeNames{
        "chassis", "bumperfront", "bumperrear", "skirts",   "doors",     "roof",          "mirrors",   "bonnet",  "trunk",
        "spoiler", "lightsfront", "lightsrear", "exhaust",  "cage",      "seatleft",      "seatright", "steeringwheel",
        "handbrake", "shifter",   "dashboard",  "suspension", "blobshadow", "interior",   "cameras",   "driver"};
    static constexpr std::array<TypeID, 5> internalTypeIDs{suspension, blobshadow, interior, cameras, driver};

    static std::string_view GetTypeName(TypeID typeID);        // empty for others
};

struct PaintCategoryKeys
{
    static constexpr const char* GlassesKey = "Glasses";
    static constexpr const char* SmokeKey = "Smoke";
    static constexpr const char* GenericKey = "Generic";
    static constexpr const char *FrontRimsKey = "FrontRims", *FrontSpokesKey = "FrontSpokes";
    static constexpr const char *RearRimsKey = "RearRims", *RearSpokesKey = "RearSpokes";
    static constexpr const char *SuspensionArmKey = "SuspensionArm", *SuspensionRackKey = "SuspensionRack";
    static constexpr const char *SuspensionSpringKey = "SuspensionSpring", *BrakeCaliperKey = "BrakeCaliper";

    static std::string GetBodyKey(BodyPartType partType);
    static std::string GetWheelKey(WheelPaintPart part);
    static std::string GetSuspensionKey(SuspensionPaintPart part);
};

// Locks and prices

enum class BlockType : int { None, Level, Custom, Manual, Rating, StageId, ShopId };

struct Blocker
{
    BlockType blockType = BlockType::None;
    std::string key;
    std::string data;                      // a level, a rating, a stage or a store item, as a number in digits

    bool operator==(const Blocker& other) const;               // false for two without key or data
};

struct BaseSellableItem
{
    int cost = 0;
    CurrencyType currencyType = CurrencyType::None;
};

struct BaseBlockableItem : BaseSellableItem
{
    int id = 0;                            // unique within its kind for a car
    std::optional<Blocker> blocker;

    BlockType GetBlockType() const { return blocker ? blocker->blockType : BlockType::None; }
    bool HasBlocker() const { return GetBlockType() != BlockType::None; }
};

// Parts and kits

struct BasePartItem : BaseBlockableItem
{
    int installationCost = 0;
    bool defaultLocked = false;
    int ownerId = 0;                       // the car; whoever lists the part fills it in

    BasePartItem() { currencyType = CurrencyType::Soft; }
};

struct BodyPartHolder                      // a part that is on the car
{
    BodyPartType type{};
    int id = 0;
};

struct BodyPartItem : BasePartItem
{
    std::string name, description, icon;
    CustomizationManufacturers manufacturer{};
    std::string prefab = "empty";
    BodyPartType partType{};
    std::vector<int> linkedParts;          // come with it
    std::vector<int> exceptedParts;        // cannot be on the car with it
    bool paintable = false;

    bool hasLinkedParts() const { return !linkedParts.empty(); }
    bool hasExceptedParts() const { return !exceptedParts.empty(); }
    bool IsLinkedPart(int partId) const;
    bool IsExceptedPart(int partId) const;
    bool IsPartConflictWithCurrentParts(std::span<const BodyPartHolder> currentParts) const;
    bool IsSuitableForCurrentType(BodyPartType type, std::span<const BodyPartHolder> currentParts) const;
    static bool PaintableCategory(BodyPartType partType);
};

struct BodyKitPartItem
{
    int id = 0;
    int sort = 0;
};

struct BodyKitWheelCategory
{
    std::string categoryKey;
    std::vector<BodyKitPartItem> wheelParts;

    int GetWheelPartSort(int id) const;    // 0 when it is not in the list
};

struct BodyKitItem : BaseBlockableItem
{
    std::vector<BodyKitPartItem> bodyParts;
    std::vector<BodyKitWheelCategory> wheelCategories;
    std::vector<int> defaultBodyParts;
    std::map<WheelAxles, int> defaultWheelParts;
    std::string name, icon;
    CustomizationManufacturers manufacturer{};
    float frontAxleWidth = 0, rearAxleWidth = 0, baseVerticalOffset = 0;
    int sort = 0;
    int installationCost = 0;
    bool defaultLocked = false;
    CurrencyType installationCurrencyType = CurrencyType::Soft;
    int carId = 0;

    BodyKitItem() { currencyType = CurrencyType::Soft; }
    int GetBodyPartSort(int partId) const;
    bool IsDefaultBodyPart(int partId) const;
    bool IsDefaultWheelPart(int partId) const { return !AxlesOfDefaultWheelPart(partId).empty(); }
    bool IsDefaultWheelPart(int partId, WheelAxles axle) const;
    std::vector<WheelAxles> AxlesOfDefaultWheelPart(int partId) const;
    std::vector<BodyKitPartItem> GetDefaultBodyParts() const;

    struct WheelParts
    {
        std::optional<BodyKitPartItem> front, rear;
    };
    WheelParts GetDefaultWheelParts() const;                   // empty where the kit does not offer its own default
};

// Paints

struct BasePaintItem : BaseBlockableItem
{
    static constexpr float DefaultCostCoefficient = 1;

    int sort = 0;

    BasePaintItem() { currencyType = CurrencyType::Soft; }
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
