#pragma once
// What a car can be dressed with: body parts, rims and kits, their prices and locks.
#include "data/records/TypeID.h"
#include "foundation/Colors.h"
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
enum class CarPaintType : int { Solid, Metallic, Candy, Pearlescent, Matte, Chrome, Satin, Normal };
enum class CurrencyType : int { None, Soft, Hard, Fuel, VideoAds, EP };

enum class CustomizationManufacturers : int
{
    BashBar, CBW, Custom, Cute, DMaster, IReady, Missile, Mono, ProFlow, RCorp, ReRezo, RNT, SchprothRacing, SharkNose,
    SlidePerformance, Stock, StreetX, Toccata,
};

struct CarPartTypes                        // of the car model
{
    static constexpr TypeID chassis{"chassis"}, bumperfront{"bumperfront"}, bumperrear{"bumperrear"}, skirts{"skirts"},
                            doors{"doors"}, roof{"roof"}, mirrors{"mirrors"}, bonnet{"bonnet"}, trunk{"trunk"},
                            spoiler{"spoiler"}, lightsfront{"lightsfront"}, lightsrear{"lightsrear"}, exhaust{"exhaust"},
                            cage{"cage"}, seatleft{"seatleft"}, seatright{"seatright"}, steeringwheel{"steeringwheel"},
                            handbrake{"handbrake"}, shifter{"shifter"}, dashboard{"dashboard"}, suspension{"suspension"},
                            blobshadow{"blobshadow"}, interior{"interior"}, cameras{"cameras"}, driver{"driver"};

    // Spare: data/spare/Customisation.cpp
    static constexpr std::string_view typeNames[]{
        "chassis", "bumperfront", "bumperrear", "skirts", "doors", "roof", "mirrors", "bonnet", "trunk", "spoiler", "lightsfront",
        "lightsrear", "exhaust", "cage", "seatleft", "seatright", "steeringwheel", "handbrake", "shifter", "dashboard",
        "suspension", "blobshadow", "interior", "cameras", "driver"};
    static constexpr TypeID internalTypeIDs[]{suspension, blobshadow, interior, cameras, driver};
    static std::string_view GetTypeName(TypeID typeID);        // empty for others
};

// Locks and prices

enum class BlockType : int { None, Level, Custom, Manual, Rating, StageId, ShopId };

struct Blocker
{
    BlockType blockType = BlockType::None;
    std::string key;
    std::string data;                      // a level, a rating, a stage or a store item, as a number in digits

    bool operator==(const Blocker& other) const;               // spare: false for two without key or data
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

    bool IsExceptedPart(int partId) const;
    bool IsPartConflictWithCurrentParts(std::span<const BodyPartHolder> currentParts) const;
    bool IsSuitableForCurrentType(BodyPartType type, std::span<const BodyPartHolder> currentParts) const;

    // Spare: spare/Customisation.cpp
    bool hasLinkedParts() const { return !linkedParts.empty(); }
    bool hasExceptedParts() const { return !exceptedParts.empty(); }
    bool IsLinkedPart(int partId) const;
    static bool PaintableCategory(BodyPartType partType);
};

struct WheelPartItem : BasePartItem        // a rim
{
    std::string name, icon, prefab;
    AvailableWheelAxles axle = AvailableWheelAxles::All;
    int wheelRimId = 0;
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

    // Spare: spare/Customisation.cpp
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
    bool IsDefaultBodyPart(int partId) const;
    std::vector<BodyKitPartItem> GetDefaultBodyParts() const;

    // Spare: spare/Customisation.cpp
    struct WheelParts
    {
        std::optional<BodyKitPartItem> front, rear;
    };
    int GetBodyPartSort(int partId) const;
    bool IsDefaultWheelPart(int partId) const { return !AxlesOfDefaultWheelPart(partId).empty(); }
    bool IsDefaultWheelPart(int partId, WheelAxles axle) const;
    std::vector<WheelAxles> AxlesOfDefaultWheelPart(int partId) const;
    WheelParts GetDefaultWheelParts() const;                   // empty where the kit does not offer its own default
};
