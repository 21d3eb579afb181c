/*
 * Gives single values of a car a getter and a setter, by two different paths. Those made by VALUE
 * read the car's description, and their setters copy it, change one field and apply the whole
 * again. The dials and driver's controls further down go straight to the native car and leave the
 * description alone. A value set by one path is therefore not to be looked for in the other.
 */
#pragma once
// A car value by value. What belongs to its description is changed there, and takes effect at once.
//
//     CarWorkbench(car).SetAeroCx(0.3f);
#include "rezo/spare/Rezo.h"
#include "vehicle/Car.h"

// One point of the engine's curve, filled by GetDynoGraphAtRPM: torque and power at the engine and
// at the wheels for one engine speed.
struct DynoPoint
{
    float torque = 0, wheelTorque = 0;                 // Nm
    float horsepower = 0, wheelHorsepower = 0;
};

// Owns nothing and keeps no values of its own, so it can be made for a single call, as in the
// example above, and several for one car see the same state.
class CarWorkbench
{
public:
    // The native pointer is read once, here. The car must already have its native object, and the
    // workbench must not be used after that object is gone.
    explicit CarWorkbench(Car& car) : m_car(car), m_native(car.GetNative()) {}

    // Each row makes aeroCx() and SetAeroCx(value).
#define VALUE(type, name, Name, field)                       \
    type name() const { return m_car.GetCarDesc().field; }   \
    void Set##Name(type value)                               \
    {                                                        \
        CarDesc desc = m_car.GetCarDesc();                   \
        desc.field = value;                                  \
        m_car.SetCarDesc(desc);                              \
    }
    // Every setter applies a complete description. To change many values, copy GetCarDesc() once,
    // edit the copy and call SetCarDesc once. Values are stored as given, with no range check
    // here. Some names differ from their fields: viscoDiffCoef is transmission.diffLockCoef, and
    // brakeTorque is brakes.maxTorque.
    VALUE(float, engineBrakeTorqueRatio, EngineBrakeTorqueRatio, engine.brakeTorqueRatio)
    VALUE(float, engineInertiaRatio, EngineInertiaRatio, engine.inertiaRatio)
    VALUE(float, engineRevLimiter, EngineRevLimiter, engine.revLimiter)
    VALUE(float, engineRevLimiterStep, EngineRevLimiterStep, engine.revLimiterStep)
    VALUE(float, engineIdleRPM, EngineIdleRPM, engine.idleRPM)
    VALUE(float, engineCutRPM, EngineCutRPM, engine.cutRPM)
    VALUE(bool, engineTurboCharged, EngineTurboCharged, engine.turboCharged)
    VALUE(bool, useTC, UseTC, engine.useTC)
    VALUE(GearType, gearType, GearType, transmission.gearType)
    VALUE(float, viscoDiffCoef, ViscoDiffCoef, transmission.diffLockCoef)
    VALUE(float, diffLossCoef, DiffLossCoef, transmission.diffLossCoef)
    VALUE(float, transmissionLossCoef, TransmissionLossCoef, transmission.transmissionLossCoef)
    VALUE(float, clutchMaxTorque, ClutchMaxTorque, transmission.clutchMaxTorque)
    VALUE(float, finaldrive, Finaldrive, gearBox.finalDrive)
    VALUE(float, gearBoxUpLimitRPM, GearBoxUpLimitRPM, gearBox.gearUpRPM)
    VALUE(float, gearBoxDownLimitRPM, GearBoxDownLimitRPM, gearBox.gearDownRPM)
    VALUE(float, gearShiftingDelay, GearShiftingDelay, gearBox.gearShiftingDelay)
    VALUE(float, standingStartRPMDown, StandingStartRPMDown, gearBox.standingStartRPMDown)
    VALUE(float, standingStartRPMUp, StandingStartRPMUp, gearBox.standingStartRPMUp)
    VALUE(float, brakeTorque, BrakeTorque, brakes.maxTorque)
    VALUE(float, brakeFrontBalance, BrakeFrontBalance, brakes.frontPercent)
    VALUE(bool, useABS, UseABS, brakes.useABS)
    VALUE(float, ackerman, Ackerman, frontSuspension.ackerman)
    VALUE(float, frontLongStabCoef, FrontLongStabCoef, frontSuspension.longStab)
    VALUE(float, frontLatStabCoef, FrontLatStabCoef, frontSuspension.latStab)
    VALUE(float, rearLongStabCoef, RearLongStabCoef, rearSuspension.longStab)
    VALUE(float, rearLatStabCoef, RearLatStabCoef, rearSuspension.latStab)
    VALUE(float, aeroCx, AeroCx, aero.cx)
    VALUE(float, aeroSx, AeroSx, aero.sx)
    VALUE(float, aeroFrontDownforce, AeroFrontDownforce, aero.frontDownforce)
    VALUE(float, aeroRearDownforce, AeroRearDownforce, aero.rearDownforce)

#define AXLE(axle, Axle)                                                                                      \
    VALUE(TyreType, axle##TyreType, Axle##TyreType, axle##Tyre.tyreType)                                      \
    VALUE(float, axle##TyreWidth, Axle##TyreWidth, axle##Tyre.width)                                          \
    VALUE(float, axle##TyreProfile, Axle##TyreProfile, axle##Tyre.profile)                                    \
    VALUE(float, axle##TyreDiscDiam, Axle##TyreDiscDiam, axle##Tyre.discDiam)                                 \
    VALUE(float, axle##TyreFrictionMultiplier, Axle##TyreFrictionMultiplier, axle##Tyre.frictionMultiplier)   \
    VALUE(float, axle##StabSpringCoef, Axle##StabSpringCoef, axle##Suspension.stabilizer)                     \
    VALUE(SuspensionType, axle##SuspensionType, Axle##SuspensionType, axle##Suspension.suspType)
    AXLE(front, Front)
    AXLE(rear, Rear)
    AXLE(rear1, Rear1)
    AXLE(rear2, Rear2)
#undef AXLE
#undef VALUE
    float engineTurboPressure() const { return m_car.GetCarDesc().engine.turboPressure; }
    // Call SetEngineTurboCharged(true) first: a pressure given before that is dropped, not kept
    // for later.
    void SetEngineTurboPressure(float pressure);       // without a turbo it changes nothing
    // Forward gears count from 1 up to the number the description has. It changes existing ratios
    // and cannot add a gear.
    void SetGearRatio(int gear, float ratio);          // 0 is reverse; others change nothing

    // Rare wishes of a driver, and dials. They are not in the description.

    float clutch() const { return RZ_CarGetClutch(m_native); }
    // Turn the automatic clutch off with SetAutoClutch(false) before using this.
    void SetClutch(float pedal) { RZ_CarSetClutch(m_native, pedal); }              // only without autoClutch
    // Answers for the pedal position passed in, which need not be the present one.
    float GetClutchMap(float pedal) const { return RZ_CarGetClutchMap(m_native, pedal); }
    bool autoClutch() const { return RZ_CarGetAutoClutch(m_native); }
    void SetAutoClutch(bool on) { RZ_CarSetAutoClutch(m_native, on); }
    bool autoGearboxDriftMode() const { return RZ_CarGetAutoGearboxDriftMode(m_native); }
    void SetAutoGearboxDriftMode(bool on) { RZ_CarSetAutoGearboxDriftMode(m_native, on); }         // no shift in a slide
    // Asks the native car, not the description, and passes the gear on unchecked, while
    // SetGearRatio ignores gears that do not exist.
    float GetGearRatio(int gear) const { return RZ_CarGetGearRatio(m_native, gear); }
    void ResetTransmission() { RZ_CarResetTransmission(m_native); }                // first gear, at once
    float starter() const { return RZ_CarGetStarter(m_native); }
    void SetStarter(float key) { RZ_CarSetStarter(m_native, key); }
    bool ignition() const { return RZ_CarGetIgnition(m_native); }
    void SetIgnition(bool on) { RZ_CarSetIgnition(m_native, on); }
    // The native answer is a number, and anything but 0 counts as cut.
    bool isRevCut() const { return RZ_CarIsRevCut(m_native) != 0; }
    float engineCurTorque() const { return RZ_CarGetEngineCurTorque(m_native); }   // Nm
    float engineCurWHP() const { return RZ_CarGetEngineCurWHP(m_native); }         // hp at the wheels
    // The point starts out as zeros, so a figure that the native call leaves alone reads 0.
    DynoPoint GetDynoGraphAtRPM(float rpm) const;
    // Car::MoveWithDynamics is what carries the native position and velocities over to the game's
    // body.
    void SetPositionIntegration(bool on) { RZ_CarSetPositionIntegration(m_native, on); }           // the dynamics move the body

    // The joint's place on this car and on the trailer; N/m, N s/m; radians to each side. Null lets the trailer go.
    void SetTrailer(const Car* trailer, Vector3 onCar, Vector3 onTrailer, float spring, float damper, float horAngLimit,
                    float screwAngLimit, float hillAngLimit);

    // 400 Nm are about 295 lb-ft.
    static constexpr float ConvertNMtoLbFt(float nm) { return nm / 1.35582f; }
    // Uses the same factor as ConvertNMtoLbFt, so going there and back gives the same value but
    // for rounding.
    static constexpr float ConvertLbFttoNM(float lbft) { return lbft * 1.35582f; }
    // The factor is that of metric horsepower: 100 hp are 73.5 kW. Mechanical horsepower would
    // need about 0.7457.
    static constexpr float ConvertHPtoKW(float hp) { return hp * 0.7354987f; }

private:
    // A reference, so a workbench stays with one car and cannot be assigned another.
    Car& m_car;
    RezoCar* m_native;
};
