/*
 * Builds cars and flat ground for the tests and moves time on by hand. A car is put together on an
 * inactive object, hull, body and wheels, so that a test can still add scripts to it before it
 * wakes. After that StepCars carries cars and bodies through fixed steps, and SetRolling uses it
 * to bring a car up to speed. Wheel objects are not moved by these steps: a test that looks at
 * them calls UpdateWheels first.
 */
#pragma once
// A whole car with its body, on a road of triangles: for everything that needs something to drive.
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "engine/render/Mesh.h"
#include "vehicle/Vehicle.h"

inline CarDesc FamilyCar()
{
    CarDesc desc;
    // Centre and half sizes: a hull 1.74 m wide, 1.25 m high and 4.3 m long, its underside 0.15 m
    // above the ground.
    desc.weight.bounds = {{0, 0.775f, 0}, {0.87f, 0.625f, 2.15f}};
    return desc;
}

inline CarDesc SportsCar()
{
    CarDesc desc = FamilyCar();
    desc.weight.mass = 1450;
    desc.gearBox = {.finalDrive = 3.6f, .gearUpRPM = 7000, .gearDownRPM = 3600};
    desc.transmission.gearType = GearType::GEAR_RWD;
    desc.engine = {.maxTorque = 430, .maxTorqueRPM = 4600, .revLimiter = 7400, .useTC = true};
    desc.brakes.maxTorque = 3200;
    desc.aero.frontDownforce = desc.aero.rearDownforce = 30;
    // A braced list needs one pointer type, hence the cast of the front suspension to the base.
    for (CarDesc::Suspension* suspension : {static_cast<CarDesc::Suspension*>(&desc.frontSuspension), &desc.rearSuspension})
    {
        suspension->stiffness = 65000;
        suspension->slowBump = 6000;
        suspension->fastBump = 3000;
        suspension->slowRebound = 7500;
        suspension->fastRebound = 6000;
    }
    return desc;
}

// Its origin is on the ground between the wheels. Inactive: change it, then SetActive(true).
inline Car& MakeSleepingCar(const CarDesc& desc = FamilyCar())
{
    SceneObject& object = NewObject("car");
    object.SetActive(false);
    object.SetLayer(8);
    BoxCollider& hull = object.Add<BoxCollider>();
    hull.center = desc.weight.bounds.center;
    hull.size = desc.weight.bounds.extents * 2.0f;
    object.Add<RigidBody>();
    Car& car = object.Add<Car>();
    car.SetCarDesc(desc, false);
    car.SetIntegrationSteps(6);
    for (int i = 0; i < 4; ++i)
    {
        SceneObject& wheel = NewObject("wheel", &object);
        // Left wheels are turned round, so that the local right of each wheel points away from the
        // car.
        wheel.transform().SetLocalPose({WheelIndex::IsLeft(i) ? -0.75f : 0.75f, 0.43f, WheelIndex::IsFront(i) ? 1.3f : -1.3f},
                                       Euler(0, WheelIndex::IsLeft(i) ? 180.0f : 0.0f, 0));
        car.SetWheel(i, &wheel);
    }
    return car;
}

inline Car& MakeCar(Vector3 position = {}, const CarDesc& desc = FamilyCar(), Quaternion rotation = {})
{
    Car& car = MakeSleepingCar(desc);
    // Placed before it wakes, so that it starts there.
    car.transform().SetPose(position, rotation);
    car.object().SetActive(true);
    return car;
}

inline SceneObject& MakeGround(float width, float length, int pieces, Vector3 center = {}, Quaternion rotation = {})
{
    SceneObject& ground = NewObject("ground");
    ground.Add<MeshCollider>().mesh = Shapes::Plane(width, length, pieces);
    ground.transform().SetPose(center, rotation);
    return ground;
}

inline void StepCars(float seconds = Time::FixedStep)
{
    // Rounds to the nearest whole step, so that a float just below does not lose one. Less than
    // half a step does nothing.
    for (int i = 0; i < int(seconds / Time::FixedStep + 0.5f); ++i)
    {
        // Cars before bodies: the forces of this step have to be there when the bodies move.
        Simulator::instance()->FixedUpdate();
        StepPhysics();
    }
}

// Engine and wheels already turn as they should at that speed.
inline void SetRolling(Car& car, float speed)
{
    RigidBody& body = *car.getRigidbody();
    car.SetAccelerate(0.2f);
    for (int i = 0; i < 120; ++i)
    {
        const Vector3 along = car.transform().forward(), up = car.transform().up();
        // Sets the forward part and drops the sideways one, but keeps the part along the car's up,
        // so that the suspension can settle meanwhile.
        body.SetVelocity(along * speed + up * Dot(body.velocity(), up));
        StepCars();
    }
    car.SetAccelerate(0);
}
