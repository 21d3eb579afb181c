#pragma once
// How a car is built, as garage tables and car templates have it.
#include "engine/Math.h"
#include <vector>

enum class GearType { GEAR_RWD, GEAR_FWD, GEAR_4WD, GEAR_0WD, GEAR_AWD, GEAR_4WDR1, GEAR_4WDR2, GEAR_6WD, GEAR_6WDR2, GEAR_8WD };
enum class GearShiftType { Auto, Manual };
enum class TyreType { Sport, Racing, Drag, Snow, AllSeason };
enum class SuspensionType { Mcferson, Dependent, Doublewishbone };

struct CarDesc
{
    struct Weight
    {
        float mass = 1100;                             // kg
        bool  calcFrontCenterMassFromWheels = true;    // in the middle between the axles
        float frontPercent = 60;                       // else here: percent of the box from its rear end,
        bool  calcRightCenterMassFromWheels = true;
        float rightPercent = 50;                       // from its left side
        float upPercent = 25;                          // and from its bottom
        Bounds bounds{{}, {0.5f, 0.5f, 0.5f}};         // the body, in the car's axes
    };

    struct GearBox
    {
        float finalDrive = 3.9f;
        float gearR = 3.5f;                            // reverse
        std::vector<float> gears{3.63f, 1.95f, 1.36f, 0.94f, 0.78f};
        float gearUpRPM = 3800;
        float gearDownRPM = 2300;
        float gearShiftingDelay = 0.25f;               // seconds
        float standingStartRPMDown = 2200;
        float standingStartRPMUp = 2900;
    };

    struct ClutchMapCurveSample
    {
        float clutchPedal = 0;
        float clutchPedalRemap = 0;
    };

    struct Transmission
    {
        GearType gearType = GearType::GEAR_FWD;
        GearShiftType gearShiftType = GearShiftType::Auto;
        float diffLockCoef = 10;                       // Nm for each rad/s between two wheels
        float diffLossCoef = 0;                        // share of the torque
        float transmissionLossCoef = 0.1f;
        float clutchMaxTorque = 500;                   // Nm
        std::vector<ClutchMapCurveSample> clutchMapCurveSamples;
    };

    struct TorqueCurveSample
    {
        float torque = 0;                              // Nm
        float rpm = 0;
    };

    struct Engine
    {
        float maxTorque = 120;                         // Nm, when there is no curve
        float maxTorqueRPM = 3400;
        float brakeTorqueRatio = 0.07f;
        float inertiaRatio = 1;
        std::vector<TorqueCurveSample> torqueCurveSamples;
        float revLimiter = 8000;                       // rpm
        float revLimiterStep = 300;
        float cutRPM = 300;
        float idleRPM = 1000;
        bool  turboCharged = false;
        float turboPressure = 0;                       // 0.5 adds half the torque
        bool  useTC = false;
    };

    struct Brakes
    {
        float maxTorque = 2000;                        // Nm
        float frontPercent = 60;
        bool  useABS = true;
    };

    struct Tyre                                        // as its marking says: 225/60 R16
    {
        TyreType tyreType = TyreType::Sport;
        float width = 225;                             // mm
        float profile = 60;                            // percent of the width
        float pressure = 200000;                       // Pa
        float discDiam = 16;                           // inches
        float mass = 0;                                // kg; 0: worked out from the size
        float frictionMultiplier = 1;
    };

    struct Suspension
    {
        float stabilizer = 10000;                      // N/m
        SuspensionType suspType = SuspensionType::Mcferson;
        float springLength = 0.15f;                    // metres
        float stiffness = 45000;                       // N/m
        float absorbCoef = 4000;                       // N s/m, of all dampers
        float slowBump = 4000;
        float fastBump = 2000;
        float slowRebound = 5000;
        float fastRebound = 4000;
        float toeIn = 0;                               // degrees
        float camber = 0;
        float longStab = 0;                            // kg m, against diving and rolling
        float latStab = 0;
    };

    struct SteerSuspension : Suspension
    {
        float caster = 4;                              // degrees
        float ackerman = 0;                            // percent
        float frontLock = 30;                          // degrees, above 0
    };

    struct Aero
    {
        float cx = 0.35f;
        float sx = 2.2f;                               // m²
        float frontDownforce = 10;                     // kg at 100 km/h
        float rearDownforce = 10;
    };

    Weight weight;
    GearBox gearBox;
    Transmission transmission;
    Engine engine;
    Brakes brakes;
    Tyre frontTyre, rearTyre, rear1Tyre, rear2Tyre;
    SteerSuspension frontSuspension;
    Suspension rearSuspension, rear1Suspension, rear2Suspension;
    Aero aero;
};
