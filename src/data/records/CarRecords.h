#pragma once
// Cars of the player and of rivals, their paint, rims and nitro.
#include "data/Database.h"
#include "engine/Math.h"
#include "foundation/Colors.h"
#include "foundation/Range.h"

enum class CarClass : int { None, Class1, Class2, Class3, Class4, Class5, Class6 };
enum class CarBodyType : int { Undefined, Touring, JDM, Muscle, SUV };

struct TachometerData                      // where the coloured bands begin, 0 to 1 of the rev range
{
    float preStartRedZone = 0.8f, preStartGreenZone = 0.6f, preStartYellowZone = 0.5f;
    float redZone = 0.98f, greenZone = 0.92f, yellowZone = 0.81f;

    float GetRedZoneRatio(bool started) const { return started ? redZone : preStartRedZone; }
    float GetGreenZoneRatio(bool started) const { return started ? greenZone : preStartGreenZone; }
    float GetYellowZoneRatio(bool started) const { return started ? yellowZone : preStartYellowZone; }
};

struct VisualVinylData
{
    Vector2 translate{-1, -0.2f}, scale{2, 0.3f}, skew{5, 5};
    float angle = -5;                      // degrees
};

struct VisualFlashingLightData
{
    Vector3 position{0, 1.5f, 0}, rotation{0, 0, 0}, scale{1, 1, 1};
};

struct VisualPoliceCarData                 // the car dressed for the police
{
    VisualVinylData vinylData;
    VisualFlashingLightData flashingLightData;
};

struct PlayerCarMetaVask : DbItem
{
    std::string name;
    int sort = 0;
    bool disabled = false;                 // not read
    bool paintable = true;
    int defaultColorId = 0;
    float colorPriceMultiplier = 1;
    float upgradePriceMultiplier = 1;
    int defaultWheelCapId = 0;             // 0: no rims of its own
    int baseRating = 0;
    CarClass carClass = CarClass::None;
    int level = 0;                         // of the player, from which the car is offered; see IsRetired
    int creditsCost = 0;                   // 0 when sold for gold only
    int goldCost = 0;
    float deliveryTime = 0;                // seconds
    bool isVisible = false;                // in lists of cars
    bool isHardCodedCar = false;           // may be raced without being owned
    bool isPurchasedOnStartGame = false;
    std::string prefabName;
    int drawingsCount = 0;
    std::vector<int> carPartsRequiredCounts;
    VisualPoliceCarData policeVisual;
    TachometerData tachometer;
    Vector3 carMarkerOffset;               // metres that the badge over its ghost stands off its usual place

    bool IsAvailableByExpLevel(int playerLevel) const { return isVisible && playerLevel >= level; }
    bool IsAvailableByExpLevelExactly(int exactLevel) const { return isVisible && exactLevel == level; }
    bool IsPurchased() const;
    bool IsRetired() const;                // no player reaches its level
    bool IsHis() const;                    // the player owns it, or can still build a retired one
    bool IsListed() const { return isVisible && (!IsRetired() || IsHis()); }
    bool IsAvailable(int playerLevel) const { return IsAvailableByExpLevel(playerLevel) || IsHis(); }
    bool IsHardCashOnly() const { return creditsCost == 0 && goldCost != 0; }
    int GetHardOrSoftCost() const { return creditsCost != 0 ? creditsCost : goldCost; }
};

struct RivalCarMetaVask : DbItem
{
    std::string name;
    std::string prefabName;
    CarBodyType carBodyType = CarBodyType::Undefined;
    CarClass carClass = CarClass::None;
    int minRating = 0, maxRating = 0;      // of the rivals who drive it

    void SetId(int id) { m_id = id - 1; }  // counted from 1, kept from 0
    Range GetRatingRange() const { return {minRating, maxRating}; }
};

struct CarColorMetaVask : DbItem
{
    std::string name;
    int coinsCost = 0;
    Color color{0, 0, 0, 0};
};

struct NitroSetupMeta : DbItem             // one band of the nitro bar
{
    std::string name;
    float fromPercent = 0, toPercent = 1;  // 0 to 1, both included
    float nitroPower = 1;
    Color buttonColor{0.1172414f, 0, 1, 1};
    bool shouldGlow = false;
    int startClipIndex = 0, endClipIndex = 0;
};

// The last band that holds the ratio, or the first of all when none does.
const NitroSetupMeta& GetMaxSetupForRatio(const std::vector<NitroSetupMeta>& nitroParams, float ratio);

struct WheelRimMeta : DbItem               // from the car tuning, not from a table
{
    int carId = 0;
    std::string prefab;
    XmlColor defaultRimColor, defaultSpokeColor;
};
