#pragma once
// A car whose look is made of parts, and how it is dressed.
#include "carmodel/parts/CarModel.h"

class BaseCar;
class Car;
struct BodyPartHolder;
struct BodyPartItem;
struct CarBodyKitItem;
struct CarSharedConfig;
struct CurrentVisualSetup;
struct VinylLayer;
struct WheelPartItem;

// Owns the car's model and keeps it in step with the physics, where there is any.
class CustomizableCar : public Component
{
public:
    void Init(std::shared_ptr<const CarSharedConfig> config);      // its "Model" and its wheels are below it by then
    const std::shared_ptr<const CarSharedConfig>& config() const { return m_config; }
    CarModel* carModel() const { return m_carModel.get(); }

    // Shown, but neither bought nor saved.
    void PreviewBodyPart(const BodyPartItem* part);
    void PreviewBodyKitBodyParts(const CarBodyKitItem& kit);
    void PreviewWheel(const WheelPartItem& wheel);

    // Counts from the car's description, and outlasts a new one. An axle without a width keeps the car's own.
    void SetWheelBaseFromBodyKit(const CarBodyKitItem* kit);       // null changes nothing
    void SetWheelBaseFromBodyKit(int bodyKitId);

    void Awake() override;
    void Start() override;
    void Update() override;

private:
    struct WheelBase
    {
        float frontWidth = 0, rearWidth = 0, height = 0;
    };

    void ApplyTyres();
    void FollowWheels();
    void TakeOwnWheelBase();
    void PlaceWheels();

    std::shared_ptr<const CarSharedConfig> m_config;
    Fresh<std::unique_ptr<CarModel>> m_carModel;
    Ref<BaseCar> m_baseCar;
    Ref<Car> m_car;
    std::optional<WheelBase> m_ownBase;        // unknown while the car sleeps
    WheelBase m_kitBase;
    Subscription m_descApplied, m_baseDescSet, m_wheelsUpdated;
};

struct CarVisualManager
{
    static void ApplyVisual(CustomizableCar* car, const CurrentVisualSetup* setup);
    static void SetVinyls(CustomizableCar& car, const std::vector<VinylLayer>& layers);
    static void SetBodyPart(CustomizableCar& car, const BodyPartHolder& part);

    // The list, and the stock part of each slot that it lacks.
    static std::vector<BodyPartHolder> GetStockBodyParts(const CustomizableCar& car, std::vector<BodyPartHolder> parts);
};
