#pragma once
// What the cars can wear and what it costs: content/DB/Cars/Configs/ has a file for each car and one for all rims.
#include "carmodel/looks/CarVisualSettings.h"
#include "data/records/CarRecords.h"

struct CarSharedMeta;
struct RimSharedMeta;

struct CarBodyKitItem : BodyKitItem
{
    float costCoefficient = 1;

    CarBodyKitItem() = default;
    explicit CarBodyKitItem(const BodyKitItem& source) : BodyKitItem(source) {}

    // A config stores the default rims as a list.
    std::vector<WheelTiresInfo> GetDefaultWheelList() const;
    void SetDefaultWheelList(const std::vector<WheelTiresInfo>& wheels);
};

// What is not there is null or empty.
struct CarSharedConfig
{
    using PartsBySlot = std::map<BodyPartType, std::vector<const BodyPartItem*>>;
    using PartBySlot = std::map<BodyPartType, const BodyPartItem*>;

    int id = 0;                                        // the car's
    bool enabled = true;                               // the garage offers to change it
    std::string name, icon, prefab, identifier;        // prefab: the model
    CarVisualSettings defaultVisual;
    std::vector<CarBodyKitItem> bodyKits;
    std::vector<BodyPartItem> bodyParts;

    void PostDeserialize();                            // tells kits and parts whose they are, and fills a bare default set-up

    const CarBodyKitItem* GetBodyKitItem(int bodyKitId) const;
    std::vector<const CarBodyKitItem*> GetSortedBodyKits() const;

    const BodyPartItem* GetBodyPart(int partId) const;
    std::vector<const BodyPartItem*> GetBodyParts(const std::vector<int>& partIds) const;
    std::vector<const BodyPartItem*> GetBodyParts(int bodyKitId, BodyPartType partType) const;
    PartsBySlot GetBodyPartsByCategories(int bodyKitId) const;
    const BodyPartItem* GetDefaultBodyPart(int bodyKitId, BodyPartType partType) const;
    PartBySlot GetDefaultBodyPartsByCategories(int bodyKitId) const;

    // Spare: spare/CarLooks.cpp
    void Load(const CarSharedMeta& meta, const PlayerCarMetaVask& car);
    void AddBodyPart(BodyPartItem part) { bodyParts.push_back(std::move(part)); }      // to no kit

    // Rims are the same for all cars; a kit only says which it offers, and which come with it.
    using WheelsByCategory = std::map<std::string, std::vector<const WheelPartItem*>>;
    static const WheelPartItem* GetWheelPart(int partId);
    WheelsByCategory GetWheelPartsByCategories(int bodyKitId) const;
    const WheelPartItem* GetDefaultWheelPart(int bodyKitId, WheelAxles axle) const;
    bool TryGetDefaultWheelParts(int bodyKitId, const WheelPartItem*& front, const WheelPartItem*& rear) const;
};

struct CarClassCoefficient
{
    CarClass carClass = CarClass::None;
    float rimCost = 0;
};

// Every rim fits every car, and costs a share of the car's price.
struct RimSharedConfig
{
    float divider = 0, categoryCoefficient = 0;        // the share is the second over the first
    int goldToSoftExchangeCoefficient = 500;           // coins for one gold
    int defaultWheelCost = 0;                          // stands in for the price of a car that has none
    std::vector<CarClassCoefficient> classCoefficients;            // for cars that are not sold
    int roundingOffValue = 0;                          // prices are multiples of it
    std::vector<WheelPartItem> wheelParts;

    const WheelPartItem* GetWheelPartItem(int id) const;
    int GetWheelCostForCar(int carId) const;
    int GetWheelCostForCar(const PlayerCarMetaVask* car) const;

    // Spare: spare/CarLooks.cpp
    void Load(const RimSharedMeta& rim);               // one more
};
