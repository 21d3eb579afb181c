#pragma once
#include "carmodel/looks/CurrentVisualSetup.h"

// What a car wears, and what the player owns for it.
struct CarVisualSettings
{
    CurrentVisualSetup currentVisualSetup;
    std::vector<int> ownedBodyKits;
    std::vector<BodyPartHolder> ownedBodyParts;
    std::vector<int> ownedWheels;                      // ids of rims

    // The look that a set-up begins with: of a config, and of profiles from before there were set-ups.
    int bodyKitId = 0;
    std::vector<BodyPartHolder> bodyParts;
    std::vector<WheelTiresInfo> wheelTires;
    int frontRimPartId = 1;

    // Parts are stored as "type=id;" and rims as "id;", one after the other.
    std::optional<std::string> bodyPartsString, ownedBodyPartsString, ownedWheelsString;

    void DataToString();
    void DataFromString();                             // an empty text leaves its list as it is

    static std::string ConvertBodyPartToString(const std::vector<BodyPartHolder>& parts);
    static std::string ConvertWheelPartToString(const std::vector<int>& wheels);
    static std::vector<BodyPartHolder> ConvertBodyPartFromString(std::string_view text);   // without what cannot be read
    static std::vector<int> ConvertWheelPartFromString(std::string_view text);             // without rims that do not exist

    void AddOwnedBodyKit(int kitId);
    void AddOwnedBodyPart(BodyPartHolder part);
    void AddOwnedWheelPart(int wheelId);
    bool isBodykitOwned(int kitId) const;
    bool IsPartOwned(int partId) const;                // in whatever slot
    bool IsWheelOwned(int wheelId) const;

    // Spare: spare/CarLooks.cpp
    CarVisualSettings Copy() const;                    // the set-up alone: the copy owns nothing
    void CopySlotSettingsFrom(const CarVisualSettings& other);     // all of the set-up but its tyres
    bool SameParts(const CarVisualSettings& other) const { return currentVisualSetup.SameParts(other.currentVisualSetup); }
};
