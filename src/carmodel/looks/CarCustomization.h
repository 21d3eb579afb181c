#pragma once
// What the player's cars can wear, what he owns for them and what they have on. Locks and purchases are the garage's.
//
//     const auto config = CarCustomization::GetConfig(carId);
//     CarCustomization::TryInstall(carId, *config->GetBodyKitItem(2));
#include "carmodel/looks/CarSharedConfig.h"
#include "engine/Object.h"
#include <variant>

class CustomizableCar;
class PlayerCar;
struct CarCustomizationSaveData;

using CustomizationItem = std::variant<CarBodyKitItem, BodyPartItem, WheelPartItem>;

const BaseBlockableItem& BaseOf(const CustomizationItem& item);        // its id, price and lock

class CarCustomization : public Component
{
public:
    static constexpr const char* CONFIGS_PATH = "DB/Cars/Configs/";

    // Null for a car that has none. What was downloaded stands before what is built in.
    static std::shared_ptr<const CarSharedConfig> GetConfig(int carId);
    static std::unique_ptr<CarSharedConfig> GetConfig(std::string_view prefabName);            // read anew each time
    static std::shared_ptr<const RimSharedConfig> rimConfig();         // never null
    static bool IsCustomizationEnabledForCar(int carId);
    static std::optional<CarBodyKitItem> GetBodyKitItem(int carId, int bodyKitId);
    static void ClearCache();

    // A copy: a change lasts once it is set.
    static CarVisualSettings GetCustomizationCarPrefs(int carId);
    static void SetCustomizationCarPrefs(int carId, CarVisualSettings settings, bool isNeedUpdatePreview);
    static CarCustomizationSaveData& saves();

    static bool IsItemOwned(int carId, const CustomizationItem& item);
    static bool IsItemInstaled(int carId, const CustomizationItem& item);
    static bool TryInstall(int carId, const CustomizationItem& item);  // owned or not; false when it is on already
    static void InstallBodyParts(const std::vector<int>& partIds, int carId);      // with the parts that they need

    static void AddOwnedWheel(const WheelPartItem& wheel, int carId);
    static void AddOwnedBodyKit(const CarBodyKitItem& kit);            // with its default parts; nothing is installed
    static void AddOwnedBodyKit(int bodyKitId, int carId);
    static void AddOwnedBodyParts(const std::vector<BodyPartItem>& parts, int carId);          // and installs them

    // What has to come with a part, in place of those among `compareParts` that do not bear it.
    static std::vector<BodyPartItem> GetRequiredLinkedParts(const BodyPartItem& part, int carId,
                                                            const std::vector<BodyPartHolder>& compareParts);

    // Trying things on. Nothing of it is saved.
    static void PreviewItem(PlayerCar* car, const CustomizationItem& item);        // a part brings what it needs
    static void ApplyCurrentVisual(CustomizableCar& car);                          // its saved look again
    static std::vector<BodyPartHolder> GetCurrentCarParts(int carId);              // as saved, but for those that were brought along

private:
    void Awake() override;

    std::map<int, std::shared_ptr<const CarSharedConfig>> m_cachedConfigs;     // by car; null for one that has none
    std::map<int, std::vector<BodyPartHolder>> m_previewedParts;               // by car, while they differ from the saved ones
    Subscription m_stateEntered;
};
