/*
 * Holds the setters that need a check before they change the description, the calls that pack or
 * unpack several native values, and two members of Car itself. The checked setters work on a copy
 * and hand it back whole through SetCarDesc, so a refused value leaves the car untouched.
 */
#include "vehicle/spare/CarWorkbench.h"
#include "engine/physics/Physics.h"

void CarWorkbench::SetEngineTurboPressure(float pressure)
{
    CarDesc desc = m_car.GetCarDesc();
    if (!desc.engine.turboCharged)
        return;
    desc.engine.turboPressure = pressure;
    m_car.SetCarDesc(desc);
}

void CarWorkbench::SetGearRatio(int gear, float ratio)
{
    CarDesc desc = m_car.GetCarDesc();
    // Gear 1 is gears[0], so with five gears 5 is the highest accepted and 6 is refused.
    if (gear < 0 || gear > int(desc.gearBox.gears.size()))
        return;
    (gear == 0 ? desc.gearBox.gearR : desc.gearBox.gears[size_t(gear) - 1]) = ratio;
    m_car.SetCarDesc(desc);
}

DynoPoint CarWorkbench::GetDynoGraphAtRPM(float rpm) const
{
    DynoPoint point;
    RZ_CarGetDynoGraphAtRPM(m_native, rpm, point.torque, point.wheelTorque, point.horsepower, point.wheelHorsepower);
    return point;
}

void CarWorkbench::SetTrailer(const Car* trailer, Vector3 onCar, Vector3 onTrailer, float spring, float damper, float horAngLimit,
                              float screwAngLimit, float hillAngLimit)
{
    // A null trailer is passed on as a null native car.
    RZ_CarSetTrailerJoint(m_native, {trailer ? trailer->GetNative() : nullptr, ToRezo(onCar), ToRezo(onTrailer), spring, damper,
                                     horAngLimit, screwAngLimit, hillAngLimit});
}

// What a car itself needs for it

void Car::SetEngineMaxTorque(float torque, float rpm)
{
    // The remembered peak and the description change together, and ApplyBoost runs once both are
    // new.
    m_peakTorque = m_carDesc.engine.maxTorque = torque;
    m_peakTorqueRPM = m_carDesc.engine.maxTorqueRPM = rpm;
    ApplyBoost();
}

void Car::MoveWithDynamics()
{
    RigidBodyDesc state;
    RZ_CarGetRigidBody(m_native, state);
    const auto column = [&](int i)
    {
        // Four floats to a column: column 3 starts at float 12 and is the position, 2 points
        // forward and 1 up.
        const float* start = state.localToWorldMatrix + 4 * i;
        return Vector3(start[0], start[1], start[2]);
    };
    m_body->SetVelocity(FromRezo(state.velocity));
    m_body->SetAngularVelocity(FromRezo(state.angularVelocity));
    m_body->MoveTo(column(3), LookRotation(column(2), column(1)));
}
