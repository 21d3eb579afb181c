/*
 * Gives all four tyre descriptions the same friction multiplier, in a copy of the car's
 * description that takes effect when it is handed back.
 */
#include "driving/BaseCar.h"

void BaseCar::SetWheelsFrictionMultiplierAll(float multiplier)
{
    CarDesc desc = car->GetCarDesc();
    for (CarDesc::Tyre* tyre : {&desc.frontTyre, &desc.rearTyre, &desc.rear1Tyre, &desc.rear2Tyre})
        tyre->frictionMultiplier = multiplier;
    car->SetCarDesc(desc);
}
