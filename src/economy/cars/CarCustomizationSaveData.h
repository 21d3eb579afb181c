#pragma once
// The kits, parts and rims that a car wears and that the player owns for it. Cars have fixed bodies, so each begins with none.
#include "core/SaveData.h"
#include "data/records/CustomisationRecords.h"

struct WheelTiresInfo
{
    WheelAxles axles = WheelAxles::Front;
    int id = 0;
};

struct CurrentVisualSetup                              // what the car wears
{
    int bodyKitId = 0;
    std::vector<BodyPartHolder> bodyParts;
    std::vector<WheelTiresInfo> wheelTires;
    int frontRimPartId = 1;
};

struct CarVisualSettings
{
    CurrentVisualSetup currentVisualSetup;
    std::vector<int> ownedBodyKits;
    int bodyKitId = 0;
    std::vector<BodyPartHolder> ownedBodyParts;
    std::vector<int> ownedWheels;                      // ids of rims
    std::vector<WheelTiresInfo> wheelTires;
    int frontRimPartId = 1;

    // Parts are stored as "type=id;" and rims as "id;", one after the other.
    std::optional<std::string> bodyPartsString, ownedBodyPartsString, ownedWheelsString;

    void DataToString();
    void DataFromString();                             // an empty text leaves its list as it is
};

struct CarCustomizationSaveData : SaveDataBase
{
    std::map<int, CarVisualSettings> savedCarCustomizationData;        // by car

    CarVisualSettings* GetOrCreateCustomizationCarPrefs(int carId, bool allowCreate);
    void SetCustomizationCarPrefs(int carId, CarVisualSettings settings);

    void OnMigrate() override;
};
