#pragma once
#include "engine/Object.h"

class BaseCar;

// A trigger box at one side of a car: tells which other cars come into it and leave it.
class TrafficTrigger : public Component
{
public:
    enum CarSide : int { None = 0, AtLeftSide = 1, AtRightSide = 2, AtSide = 3, AtFront = 4, AtRear = 8 };

    CarSide carSide = None;
    Signal<BaseCar&, CarSide> OnCarEnter, OnCarExit;

    void OnTriggerEnter(Collider& collider) override;
    void OnTriggerExit(Collider& collider) override;

private:
    BaseCar* OtherCar(const Collider& collider) const;   // null for anything but another car
};
