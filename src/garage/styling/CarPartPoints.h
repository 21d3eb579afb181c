#pragma once
// Where the slots of a car model are: content/Prefabs/Cars/BodyPartPoints/<model>.json, or default.json.
#include "data/records/CustomisationRecords.h"
#include <memory>

struct CustomizationPoint
{
    BodyPartType partType{};
    std::optional<Vector3> position;                   // in the car's axes, on its right; absent: where its shape has that part
    Vector2 view{225, 12};                             // degrees from which the slot is seen best: 0 is from behind, then elevation
};

struct CarPartPoints
{
    static constexpr const char* CAR_PART_POINTS_PATH = "Prefabs/Cars/BodyPartPoints/";

    float viewDistance = 10;                           // metres of car that may lie before a point that is still marked
    float distanceOffset = 50, distanceMultipler = 10; // of a marker's scale
    float textViewDistance = 10, textDistanceOffset = 10;              // stored; markers have no words
    std::vector<CustomizationPoint> points;

    static std::shared_ptr<const CarPartPoints> GetCarPoints(const std::string& carName);      // null, and logged: not even a default

    std::vector<CustomizationPoint> GetValidPoints(const std::vector<BodyPartType>& emptyTypes) const;
    float MarkerScaleAt(float distance) const;         // metres from the camera
};
