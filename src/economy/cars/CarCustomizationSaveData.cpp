/*
 * Packs the parts and rims of each car into short texts for saving and unpacks them into lists for
 * use. ownedBodyParts and ownedWheels are not among the described fields, so they are kept only
 * through these texts. That is why SetCustomizationCarPrefs packs before it saves and
 * GetOrCreateCustomizationCarPrefs unpacks before it returns.
 */
#include "economy/cars/CarCustomizationSaveData.h"
#include "foundation/Lists.h"
#include <cstdio>
#include <fmt/format.h>

DESCRIBE(WheelTiresInfo, FIELD(axles), FIELD(id));
DESCRIBE(CurrentVisualSetup, FIELD(bodyKitId), FIELD(bodyParts), FIELD(wheelTires), FIELD(frontRimPartId));
DESCRIBE(CarVisualSettings, FIELD(currentVisualSetup), FIELD(ownedBodyKits), FIELD(bodyKitId), FIELD(wheelTires),
         FIELD(frontRimPartId), FIELD(bodyPartsString), FIELD(ownedBodyPartsString), FIELD(ownedWheelsString));
DESCRIBE(CarCustomizationSaveData, STORED_AS("SaveData.CarCustomizationSaveData"), BASE(SaveDataBase),
         FIELD(savedCarCustomizationData));

namespace
{
std::string PackBodyParts(const std::vector<BodyPartHolder>& parts)
{
    // Type 2 with id 15 becomes "2=15;", and an empty list becomes an empty text.
    return Join("", Map(parts, [](const BodyPartHolder& part) { return fmt::format("{}={};", int(part.type), part.id); }));
}

void UnpackBodyParts(const std::optional<std::string>& text, std::vector<BodyPartHolder>& parts)
{
    if (!text || text->empty())
        return;
    parts.clear();
    // Pieces without two numbers, such as an empty one, are skipped. Reading at most nine
    // characters keeps each number within an int.
    for (const std::string& piece : Split(*text, ";"))
        if (int type = 0, id = 0; std::sscanf(piece.c_str(), "%9d=%9d", &type, &id) == 2)
            parts.push_back({BodyPartType(type), id});
}
}

void CarVisualSettings::DataToString()
{
    bodyPartsString = PackBodyParts(currentVisualSetup.bodyParts);
    ownedBodyPartsString = PackBodyParts(ownedBodyParts);
    ownedWheelsString = Join("", Map(ownedWheels, [](int id) { return fmt::format("{};", id); }));
}

void CarVisualSettings::DataFromString()
{
    UnpackBodyParts(bodyPartsString, currentVisualSetup.bodyParts);
    UnpackBodyParts(ownedBodyPartsString, ownedBodyParts);
    if (!ownedWheelsString || ownedWheelsString->empty())
        return;
    ownedWheels.clear();
    for (const std::string& piece : Split(*ownedWheelsString, ";"))
        if (int id = 0; std::sscanf(piece.c_str(), "%9d", &id) == 1)
            ownedWheels.push_back(id);
}

CarVisualSettings* CarCustomizationSaveData::GetOrCreateCustomizationCarPrefs(int carId, bool allowCreate)
{
    if (!savedCarCustomizationData.contains(carId))
    {
        if (!allowCreate)
            return nullptr;
        savedCarCustomizationData[carId].DataToString();
    }
    CarVisualSettings& settings = savedCarCustomizationData[carId];
    // The lists are rebuilt from the texts on each call, so changes made through the returned
    // pointer can be overwritten unless they go through SetCustomizationCarPrefs.
    settings.DataFromString();
    return &settings;
}

void CarCustomizationSaveData::SetCustomizationCarPrefs(int carId, CarVisualSettings settings)
{
    settings.DataToString();
    savedCarCustomizationData[carId] = std::move(settings);
    Save();
}

void CarCustomizationSaveData::OnMigrate()
{
    if (version > 1)
        return;
    for (auto& [carId, settings] : savedCarCustomizationData)
    {
        settings.currentVisualSetup = {settings.bodyKitId, {}, settings.wheelTires, settings.frontRimPartId};
        settings.ownedWheels.clear();
    }
    // Raising the version keeps a later run from overwriting the current setup with the old fields
    // again.
    SetVersion(2);
    Save();
}
