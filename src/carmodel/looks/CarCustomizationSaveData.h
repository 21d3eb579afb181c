#pragma once
// The kits, parts and rims that the player's cars wear, and those that he owns for them.
#include "carmodel/looks/CarVisualSettings.h"
#include "core/SaveData.h"

struct CarCustomizationSaveData : SaveDataBase
{
    std::map<int, CarVisualSettings> savedCarCustomizationData;        // by car

    // A car that has none begins as it left the factory. Each call reads the lists anew from their texts.
    CarVisualSettings* GetOrCreateCustomizationCarPrefs(int carId, bool allowCreate);
    void SetCustomizationCarPrefs(int carId, CarVisualSettings settings);

    // What comes with a car.
    static CarVisualSettings GetFactoryPrefs(int carId);
    static std::vector<int> GetDefaultBodyKits(int carId);
    static std::vector<BodyPartHolder> GetDefaultBodyParts(int carId);
    static std::vector<int> GetDefaultWheelParts(int carId);

    void OnMigrate() override;
};
