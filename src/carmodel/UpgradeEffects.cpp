// What car parts do to a car.
#include "data/records/UpgradeRecords.h"
#include "vehicle/CarBaseDesc.h"

namespace
{
// One group of a car's values in the three descriptions that a part works with.
template<class Group>
struct Values
{
    // Just the target is written to. These are references, so the three descriptions must outlive
    // this object, and copies of it still change the same target.
    Group& target;
    const Group& weakest;
    const Group& strongest;

    // The member pointer picks the same field in all three descriptions. The result is added to
    // what the target holds, so several parts add up, and applying one twice counts twice.
    void Add(float Group::*value, int percent) const
    {
        target.*value += LerpPercentAdd(weakest.*value, strongest.*value, percent);
    }
};
}

// Three percentages move five values. Torque takes the rpm of its peak along, and the rev limit
// takes the idle speed along, so neither of these pairs can be tuned apart.
void EngineUpgradeMetaVask::Apply(CarBaseDesc& target, const CarBaseDesc& weakest, const CarBaseDesc& strongest) const
{
    using Engine = CarDesc::Engine;
    const Values<Engine> engine{target.rezoDesc.engine, weakest.rezoDesc.engine, strongest.rezoDesc.engine};
    engine.Add(&Engine::maxTorque, torquePercent);
    engine.Add(&Engine::maxTorqueRPM, torquePercent);
    engine.Add(&Engine::turboPressure, turboPercent);
    engine.Add(&Engine::revLimiter, revLimitPercent);
    engine.Add(&Engine::idleRPM, revLimitPercent);
}

void TransmissionUpgradeMetaVask::Apply(CarBaseDesc& target, const CarBaseDesc& weakest, const CarBaseDesc& strongest) const
{
    using GearBox = CarDesc::GearBox;
    using Transmission = CarDesc::Transmission;
    const Values<GearBox> gearBox{target.rezoDesc.gearBox, weakest.rezoDesc.gearBox, strongest.rezoDesc.gearBox};
    const Values<Transmission> transmission{target.rezoDesc.transmission, weakest.rezoDesc.transmission, strongest.rezoDesc.transmission};
    transmission.Add(&Transmission::clutchMaxTorque, clutchMaxTorquePercent);
    // One percentage serves both the shifting delay and the final drive, so a part that changes
    // how fast the gears shift changes the gearing too.
    gearBox.Add(&GearBox::gearShiftingDelay, gearShiftDelayPercent);
    gearBox.Add(&GearBox::finalDrive, gearShiftDelayPercent);
    transmission.Add(&Transmission::diffLockCoef, diffLockPercent);
    transmission.Add(&Transmission::transmissionLossCoef, transmissionLossPercent);
    transmission.Add(&Transmission::diffLossCoef, diffLossPercent);
}

void SuspensionUpgradeMetaVask::Apply(CarBaseDesc& target, const CarBaseDesc& weakest, const CarBaseDesc& strongest) const
{
    using Suspension = CarDesc::Suspension;
    using SteerSuspension = CarDesc::SteerSuspension;
    const Values<SteerSuspension> steering{target.rezoDesc.frontSuspension, weakest.rezoDesc.frontSuspension, strongest.rezoDesc.frontSuspension};
    // SteerSuspension derives from Suspension, and these references bind to that base inside the
    // front axle. Both axles therefore fit one loop, and what it adds lands in the target itself.
    const Values<Suspension> front{steering.target, steering.weakest, steering.strongest};
    const Values<Suspension> rear{target.rezoDesc.rearSuspension, weakest.rezoDesc.rearSuspension, strongest.rezoDesc.rearSuspension};
    // The dampers percentage reaches well beyond bump and rebound: springs, camber and
    // stabilisation follow it here, and the steering geometry below. Antiroll moves the stabilizer
    // alone.
    for (const Values<Suspension>& axle : {front, rear})
    {
        for (const auto value : {&Suspension::springLength, &Suspension::stiffness, &Suspension::slowBump, &Suspension::slowRebound,
                                 &Suspension::fastBump, &Suspension::fastRebound, &Suspension::camber, &Suspension::longStab, &Suspension::latStab})
            axle.Add(value, dampers);
        axle.Add(&Suspension::stabilizer, antiroll);
    }
    steering.Add(&SteerSuspension::caster, dampers);
    steering.Add(&SteerSuspension::ackerman, dampers);
    steering.Add(&SteerSuspension::frontLock, dampers);

    using Aero = CarDesc::Aero;
    const Values<Aero> aero{target.rezoDesc.aero, weakest.rezoDesc.aero, strongest.rezoDesc.aero};
    aero.Add(&Aero::frontDownforce, frontDownforce);
    aero.Add(&Aero::rearDownforce, rearDownforce);
    // Each drag-side value shares the percentage of one downforce: sx goes with the front, cx with
    // the rear.
    aero.Add(&Aero::sx, frontDownforce);
    aero.Add(&Aero::cx, rearDownforce);
}

void WheelsUpgradeMetaVask::Apply(CarBaseDesc& target, const CarBaseDesc& weakest, const CarBaseDesc& strongest) const
{
    using Tyre = CarDesc::Tyre;
    const Values<Tyre> front{target.rezoDesc.frontTyre, weakest.rezoDesc.frontTyre, strongest.rezoDesc.frontTyre};
    const Values<Tyre> rear{target.rezoDesc.rearTyre, weakest.rezoDesc.rearTyre, strongest.rezoDesc.rearTyre};
    // Both axles get the same percentages but work from their own limits, so front and rear may
    // change by different amounts.
    for (const Values<Tyre>& axle : {front, rear})
    {
        axle.Add(&Tyre::width, tyreWidthPercent);
        axle.Add(&Tyre::profile, tyreProfilePercent);
        axle.Add(&Tyre::discDiam, diskDiameterPercent);
        axle.Add(&Tyre::pressure, pressurePercent);
        axle.Add(&Tyre::frictionMultiplier, frictionPercent);
    }
    // The base widths lie in CarBaseDesc itself and not in its rezoDesc, so here the whole
    // description serves as the group.
    const Values<CarBaseDesc> car{target, weakest, strongest};
    car.Add(&CarBaseDesc::frontBaseWidth, spacersPercent);
    car.Add(&CarBaseDesc::rearBaseWidth, spacersPercent);
}
