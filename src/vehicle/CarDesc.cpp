/*
 * Lists by name the enum values and fields that make up a car description, using the engine's
 * DESCRIBE macros. The nested structs are listed one by one, and the list of CarDesc at the end
 * joins them into the whole. The lists repeat the declarations of the header by hand, so a field
 * added, renamed or removed there needs the same change here.
 */
#include "vehicle/CarDesc.h"
#include "engine/Describe.h"

// The names stand in the order in which the enum declares them; keep the two in the same order
// when adding a kind.
DESCRIBE_ENUM(GearType, GEAR_RWD, GEAR_FWD, GEAR_4WD, GEAR_0WD, GEAR_AWD, GEAR_4WDR1, GEAR_4WDR2, GEAR_6WD, GEAR_6WDR2, GEAR_8WD);
DESCRIBE_ENUM(GearShiftType, Auto, Manual);
DESCRIBE_ENUM(TyreType, Sport, Racing, Drag, Snow, AllSeason);
DESCRIBE_ENUM(SuspensionType, Mcferson, Dependent, Doublewishbone);

DESCRIBE(CarDesc::Weight, FIELD(mass), FIELD(calcFrontCenterMassFromWheels), FIELD(frontPercent), FIELD(calcRightCenterMassFromWheels),
         FIELD(rightPercent), FIELD(upPercent), FIELD(bounds));
DESCRIBE(CarDesc::GearBox, FIELD(finalDrive), FIELD(gearR), FIELD(gears), FIELD(gearUpRPM), FIELD(gearDownRPM), FIELD(gearShiftingDelay),
         FIELD(standingStartRPMDown), FIELD(standingStartRPMUp));
DESCRIBE(CarDesc::ClutchMapCurveSample, FIELD(clutchPedal), FIELD(clutchPedalRemap));
DESCRIBE(CarDesc::Transmission, FIELD(gearType), FIELD(gearShiftType), FIELD(diffLockCoef), FIELD(diffLossCoef), FIELD(transmissionLossCoef),
         FIELD(clutchMaxTorque), FIELD(clutchMapCurveSamples));
DESCRIBE(CarDesc::TorqueCurveSample, FIELD(torque), FIELD(rpm));
DESCRIBE(CarDesc::Engine, FIELD(maxTorque), FIELD(maxTorqueRPM), FIELD(brakeTorqueRatio), FIELD(inertiaRatio), FIELD(torqueCurveSamples),
         FIELD(revLimiter), FIELD(revLimiterStep), FIELD(cutRPM), FIELD(idleRPM), FIELD(turboCharged), FIELD(turboPressure), FIELD(useTC));
DESCRIBE(CarDesc::Brakes, FIELD(maxTorque), FIELD(frontPercent), FIELD(useABS));
DESCRIBE(CarDesc::Tyre, FIELD(tyreType), FIELD(width), FIELD(profile), FIELD(pressure), FIELD(discDiam), FIELD(mass), FIELD(frictionMultiplier));
DESCRIBE(CarDesc::Suspension, FIELD(stabilizer), FIELD(suspType), FIELD(springLength), FIELD(stiffness), FIELD(absorbCoef), FIELD(slowBump),
         FIELD(fastBump), FIELD(slowRebound), FIELD(fastRebound), FIELD(toeIn), FIELD(camber), FIELD(longStab), FIELD(latStab));
// BASE brings in the fields of the plain suspension, so only the three that belong to steering are
// listed here.
DESCRIBE(CarDesc::SteerSuspension, BASE(CarDesc::Suspension), FIELD(caster), FIELD(ackerman), FIELD(frontLock));
DESCRIBE(CarDesc::Aero, FIELD(cx), FIELD(sx), FIELD(frontDownforce), FIELD(rearDownforce));
// The front suspension is the steering kind with caster, ackerman and lock; the three rear ones
// are plain.
DESCRIBE(CarDesc, FIELD(weight), FIELD(gearBox), FIELD(transmission), FIELD(engine), FIELD(brakes), FIELD(frontTyre), FIELD(rearTyre),
         FIELD(rear1Tyre), FIELD(rear2Tyre), FIELD(frontSuspension), FIELD(rearSuspension), FIELD(rear1Suspension), FIELD(rear2Suspension),
         FIELD(aero));
