/*
 * Loads the slot points of a car model, leaves out those of empty part types, and scales markers
 * by distance.
 */
#include "garage/styling/CarPartPoints.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "foundation/Lists.h"

DESCRIBE(CustomizationPoint, FIELD(partType), FIELD(position), FIELD(view));
DESCRIBE(CarPartPoints, FIELD(viewDistance), FIELD(textViewDistance), FIELD(distanceOffset), FIELD(textDistanceOffset),
         FIELD(distanceMultipler), FIELD(points));

std::shared_ptr<const CarPartPoints> CarPartPoints::GetCarPoints(const std::string& carName)
{
    // The model's own points are tried first; the shared default serves a model that has none.
    for (const std::string& name : {carName, std::string("default")})
        if (const auto points = LoadResource<CarPartPoints>(CAR_PART_POINTS_PATH + name))
            return points;
    LogError("[Car Customization] - Can't get car points prefab! Check resources! path - " + (CAR_PART_POINTS_PATH + carName));
    return nullptr;
}

std::vector<CustomizationPoint> CarPartPoints::GetValidPoints(const std::vector<BodyPartType>& emptyTypes) const
{
    return Filter(points, [&](const CustomizationPoint& point) { return std::ranges::count(emptyTypes, point.partType) == 0; });
}

float CarPartPoints::MarkerScaleAt(float distance) const
{
    constexpr float nearest = 1;                       // metres beyond the offset; the root of less would grow without end
    // With the header's default values a marker 150 metres away gets 10 / sqrt(100) = 1, and one
    // at 51 metres or nearer gets the largest scale, 10.
    return distanceMultipler / std::sqrt(std::max(distance - distanceOffset, nearest));
}
