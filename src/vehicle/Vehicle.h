#pragma once
// Physics cars. What the rest of the game may ask for:
//
//     Car          pedals, steering, gears, telemetry, calculators and wheels of one car       vehicle/Car.h
//     CarDesc      what makes it drive the way it does; copied by value, applied as a whole    vehicle/CarDesc.h
//     Wheel        one wheel's set-up, slip, forces and place on the ground                    vehicle/Wheel.h
//     Simulator    steps all cars together                                                     vehicle/Simulator.h
//     IRayTracer   finds the ground under the wheels                                           vehicle/RayTracing.h
//
//     Car& car = object.Add<Car>();                     // with a RigidBody and wheels below it
//     car.SetWheel(WheelIndex::FrontLeft, &wheel);      // ...
//     car.SetAccelerate(1);                             // each step, before the cars are simulated
//     car.SetSteer2(steer, true, buttons);
#include "vehicle/Car.h"
#include "vehicle/Simulator.h"
