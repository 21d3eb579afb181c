/*
 * Holds what each saved car wears and what is owned for it, and derives a new car's start from its
 * config. Reading hands out a pointer into the map, while writing replaces the whole entry and
 * saves. Parts and rims exist both as lists and as texts, and a text that is not empty wins at
 * each read. So a changed list has to be turned into text before it is stored.
 */
#include "carmodel/looks/CarCustomizationSaveData.h"
#include "carmodel/looks/CarCustomization.h"
#include "foundation/Lists.h"

DESCRIBE(CarCustomizationSaveData, STORED_AS("SaveData.CarCustomizationSaveData"), BASE(SaveDataBase),
         FIELD(savedCarCustomizationData));

static CarVisualSettings FactoryLookOf(int carId)
{
    const auto config = CarCustomization::GetConfig(carId);
    CarVisualSettings settings = config ? config->defaultVisual : CarVisualSettings();
    settings.currentVisualSetup.Load(settings);
    settings.currentVisualSetup.vinylLayers.reset();               // those that it comes with, whatever they are by then
    return settings;
}

CarVisualSettings* CarCustomizationSaveData::GetOrCreateCustomizationCarPrefs(int carId, bool allowCreate)
{
    if (!savedCarCustomizationData.contains(carId))
    {
        if (!allowCreate)
            return nullptr;
        // The new entry stays in memory only; nothing is saved here.
        savedCarCustomizationData[carId] = GetFactoryPrefs(carId);
    }
    CarVisualSettings& settings = savedCarCustomizationData[carId];
    settings.DataFromString();
    return &settings;
}

CarVisualSettings CarCustomizationSaveData::GetFactoryPrefs(int carId)
{
    CarVisualSettings settings = FactoryLookOf(carId);
    settings.ownedBodyKits = GetDefaultBodyKits(carId);
    settings.ownedBodyParts = GetDefaultBodyParts(carId);
    settings.ownedWheels = GetDefaultWheelParts(carId);
    // The next read takes the lists from these texts.
    settings.DataToString();
    return settings;
}

void CarCustomizationSaveData::SetCustomizationCarPrefs(int carId, CarVisualSettings settings)
{
    settings.DataToString();
    savedCarCustomizationData[carId] = std::move(settings);
    Save();
}

std::vector<int> CarCustomizationSaveData::GetDefaultBodyKits(int carId)
{
    const auto config = CarCustomization::GetConfig(carId);
    if (!config)
        return {};
    // The default kit counts whatever its name. With default 1 and kits 1 "stock", 2 "sport" and 3
    // "stock_wide" the result is 1, 3.
    std::vector<int> kits{config->defaultVisual.bodyKitId};
    for (const CarBodyKitItem& kit : config->bodyKits)
        if (kit.name.find("stock") != kit.name.npos)
            AddOnce(kits, kit.id);
    return kits;
}

std::vector<BodyPartHolder> CarCustomizationSaveData::GetDefaultBodyParts(int carId)
{
    return FactoryLookOf(carId).currentVisualSetup.bodyParts;
}

std::vector<int> CarCustomizationSaveData::GetDefaultWheelParts(int carId)
{
    const auto config = CarCustomization::GetConfig(carId);
    return config ? std::vector{config->defaultVisual.frontRimPartId} : std::vector<int>();
}

void CarCustomizationSaveData::OnMigrate()
{
    if (version > 1)
        return;
    for (auto& [carId, settings] : savedCarCustomizationData)
    {
        // The rim goes first because Load copies it into the set-up; without a config the saved
        // rim stays.
        if (const auto config = CarCustomization::GetConfig(carId))
            settings.frontRimPartId = config->defaultVisual.frontRimPartId;
        settings.currentVisualSetup.Load(settings);
        settings.ownedWheels.clear();
    }
    // Run again, the loop would put the look beside the set-up over what is worn by then.
    SetVersion(2);
    Save();
}
