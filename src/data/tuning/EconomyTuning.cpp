/*
 * Lists by name the fields that tune money, fuel, stage rewards and the comparison of cars, so
 * that the tuning text can set them. The four inner groups are described first, and EconomyTuning
 * then gathers them under its member names.
 */
#include "data/tuning/EconomyTuning.h"
#include "engine/Describe.h"

DESCRIBE(EconomyTuning::StageFarmingRewardRatioParams, FIELD(customFirstSuccessful), FIELD(customSecond), FIELD(customStageLose),
         FIELD(timedEventFirstSuccessful), FIELD(timedEventSecond), FIELD(freeRaceFirstSuccessful), FIELD(freeRaceSecond));
DESCRIBE(EconomyTuning::CarParams, FIELD(maxTopSpeed), FIELD(maxZeroToHundred), FIELD(maxHorsePower), FIELD(maxSideAccel),
         FIELD(minTopSpeed), FIELD(minZeroToHundred), FIELD(minHorsePower), FIELD(minSideAccel),
         FIELD(standingStartRPMDownScale));
// DEFAULT_MAX_FUEL is a static constant and not a field of an object, so it has no place in this
// list.
DESCRIBE(EconomyTuning::FuelParams, FIELD(maxAllowedCurFuel), FIELD(initialFuelMaxSize), FIELD(restoreFuelMinutes),
         FIELD(fuelForRace), FIELD(fuelForXRace), FIELD(fuelForMonoRace), FIELD(fuelForRandomRace), FIELD(fuelForFreeRace),
         FIELD(fuelForTimedEvent), FIELD(fuelForFreeRide), FIELD(fuelForFreeRideDuel));
DESCRIBE(EconomyTuning::MoneyParams, FIELD(currencyExchangeRate));
DESCRIBE(EconomyTuning, FIELD(stageFarmingRewardRatio), FIELD(car), FIELD(fuelParams), FIELD(money));
