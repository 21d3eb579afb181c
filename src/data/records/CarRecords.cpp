/*
 * Describes the records of cars, paint, nitro and rims field by field, and picks the nitro band
 * that fits a ratio. The records nested in a car, such as its police look and tachometer, have
 * descriptions of their own. A field added to one of these structs needs its own entry here to
 * become part of the description.
 */
#include "data/records/CarRecords.h"

DESCRIBE_ENUM(CarClass, None, Class1, Class2, Class3, Class4, Class5, Class6);
DESCRIBE_ENUM(CarBodyType, Undefined, Touring, JDM, Muscle, SUV);

DESCRIBE(TachometerData, FIELD(preStartRedZone), FIELD(preStartGreenZone), FIELD(preStartYellowZone), FIELD(redZone),
         FIELD(greenZone), FIELD(yellowZone));
DESCRIBE(VisualVinylData, FIELD(translate), FIELD(scale), FIELD(skew), FIELD(angle));
DESCRIBE(VisualFlashingLightData, FIELD(position), FIELD(rotation), FIELD(scale));
DESCRIBE(VisualPoliceCarData, FIELD(vinylData), FIELD(flashingLightData));
DESCRIBE(PlayerCarMetaVask, BASE(DbItem), FIELD(name), FIELD(sort), FIELD(disabled), FIELD(paintable),
         FIELD(defaultColorId), FIELD(colorPriceMultiplier), FIELD(upgradePriceMultiplier), FIELD(defaultWheelCapId),
         FIELD(baseRating), FIELD(carClass), FIELD(level), FIELD(creditsCost), FIELD(goldCost), FIELD(deliveryTime),
         FIELD(isVisible), FIELD(isHardCodedCar), FIELD(isPurchasedOnStartGame), FIELD(prefabName),
         FIELD(drawingsCount), FIELD(carPartsRequiredCounts), FIELD(policeVisual), FIELD(tachometer),
         FIELD(carMarkerOffset));
DESCRIBE(RivalCarMetaVask, BASE(DbItem), FIELD(name), FIELD(prefabName), FIELD(carBodyType), FIELD(carClass),
         FIELD(minRating), FIELD(maxRating));
DESCRIBE(CarColorMetaVask, BASE(DbItem), FIELD(name), FIELD(coinsCost), FIELD(color));
DESCRIBE(NitroSetupMeta, BASE(DbItem), FIELD(name), FIELD(fromPercent), FIELD(toPercent), FIELD(nitroPower),
         FIELD(buttonColor), FIELD(shouldGlow), FIELD(startClipIndex), FIELD(endClipIndex));
// The inherited id is entered by hand, with its name, offset and type, where the other records
// here that derive from DbItem name it as their base.
DESCRIBE(WheelRimMeta, Field{.name = "id", .offset = offsetof(Self, m_id), .type = TypeOf<int>()}, FIELD(carId), FIELD(prefab), FIELD(defaultRimColor), FIELD(defaultSpokeColor));

const NitroSetupMeta& GetMaxSetupForRatio(const std::vector<NitroSetupMeta>& nitroParams, float ratio)
{
    // An empty list makes at() throw, so the caller needs at least one band. The result points
    // into the caller's vector and must not outlive it.
    const NitroSetupMeta* result = &nitroParams.at(0);
    // The loop runs to the end, so the later band wins where two meet: with 0 to 0.5 and 0.5 to 1,
    // a ratio of 0.5 gives the second.
    for (const NitroSetupMeta& band : nitroParams)
        if (band.fromPercent <= ratio && ratio <= band.toPercent)
            result = &band;
    return *result;
}
