/*
 * Turns a car's lists of parts and rims into texts for storing and back again, and answers what is
 * owned. DataToString belongs before storing and DataFromString after reading; whatever was
 * changed in a list between the two is lost if its text was not renewed. Owned parts and rims are
 * stored through their texts alone, as the description below has no field for their lists.
 */
#include "carmodel/looks/CarVisualSettings.h"
#include "carmodel/looks/CarCustomization.h"
#include "engine/Log.h"
#include "foundation/Lists.h"
#include "foundation/Texts.h"
#include <fmt/format.h>

DESCRIBE(CarVisualSettings, FIELD(currentVisualSetup), FIELD(ownedBodyKits), FIELD(bodyKitId), FIELD_ONLY_READ(bodyParts),
         FIELD(wheelTires), FIELD(frontRimPartId), FIELD(bodyPartsString), FIELD(ownedBodyPartsString), FIELD(ownedWheelsString));

std::string CarVisualSettings::ConvertBodyPartToString(const std::vector<BodyPartHolder>& parts)
{
    // A part of type 2 with id 14 and one of type 0 with id 7 give "2=14;0=7;".
    return Join("", Map(parts, [](const BodyPartHolder& part) { return fmt::format("{}={};", int(part.type), part.id); }));
}

std::string CarVisualSettings::ConvertWheelPartToString(const std::vector<int>& wheels)
{
    return Join("", Map(wheels, [](int id) { return fmt::format("{};", id); }));
}

std::vector<BodyPartHolder> CarVisualSettings::ConvertBodyPartFromString(std::string_view text)
{
    std::vector<BodyPartHolder> parts;
    for (const std::string& piece : Split(text, ";"))
    {
        const std::vector<std::string> pair = Split(piece, "=");
        const std::optional<int> type = TryParseInt(SafeAt(pair, 0)), id = TryParseInt(SafeAt(pair, 1));
        // Both numbers are needed: of "2=14;x=3;5;" only the first piece becomes a part, and the
        // other two are logged. An empty piece, as may follow the last semicolon, is no error.
        if (type && id)
            parts.push_back({BodyPartType(*type), *id});
        else if (!piece.empty())
            LogOnce(LogLevel::Warning, fmt::format("A saved body part cannot be read and is left out: '{:.40}'", piece));
    }
    return parts;
}

std::vector<int> CarVisualSettings::ConvertWheelPartFromString(std::string_view text)
{
    // Ids that the rim config lacks go without a warning, and the next DataToString drops them
    // from the text as well.
    const auto rims = CarCustomization::rimConfig();
    std::vector<int> wheels;
    for (const std::string& piece : Split(text, ";"))
        if (const std::optional<int> id = TryParseInt(piece); id && rims->GetWheelPartItem(*id))
            wheels.push_back(*id);
    return wheels;
}

void CarVisualSettings::DataToString()
{
    // An emptied list gives an empty text, not a missing one, so the old text cannot bring its
    // entries back.
    bodyPartsString = ConvertBodyPartToString(currentVisualSetup.bodyParts);
    ownedBodyPartsString = ConvertBodyPartToString(ownedBodyParts);
    ownedWheelsString = ConvertWheelPartToString(ownedWheels);
}

void CarVisualSettings::DataFromString()
{
    // A missing or empty text says nothing about the list: the parts that were read with the
    // set-up itself then stay.
    if (bodyPartsString && !bodyPartsString->empty())
        currentVisualSetup.bodyParts = ConvertBodyPartFromString(*bodyPartsString);
    if (ownedBodyPartsString && !ownedBodyPartsString->empty())
        ownedBodyParts = ConvertBodyPartFromString(*ownedBodyPartsString);
    if (ownedWheelsString && !ownedWheelsString->empty())
        ownedWheels = ConvertWheelPartFromString(*ownedWheelsString);
}

void CarVisualSettings::AddOwnedBodyKit(int kitId)
{
    AddOnce(ownedBodyKits, kitId);
}

void CarVisualSettings::AddOwnedBodyPart(BodyPartHolder part)
{
    // Ids alone are compared, so a part already owned under another type is not added again.
    if (!IsPartOwned(part.id))
        ownedBodyParts.push_back(part);
}

void CarVisualSettings::AddOwnedWheelPart(int wheelId)
{
    AddOnce(ownedWheels, wheelId);
}

bool CarVisualSettings::isBodykitOwned(int kitId) const
{
    return std::ranges::count(ownedBodyKits, kitId) > 0;
}

bool CarVisualSettings::IsPartOwned(int partId) const
{
    return std::ranges::count(ownedBodyParts, partId, &BodyPartHolder::id) > 0;
}

bool CarVisualSettings::IsWheelOwned(int wheelId) const
{
    return std::ranges::count(ownedWheels, wheelId) > 0;
}
