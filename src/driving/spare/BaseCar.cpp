#include "driving/BaseCar.h"

void BaseCar::SetWheelsFrictionMultiplierAll(float multiplier)
{
    car->SetFrontTyreFrictionMultiplier(multiplier);
    car->SetRearTyreFrictionMultiplier(multiplier);
    car->SetRear1TyreFrictionMultiplier(multiplier);
    car->SetRear2TyreFrictionMultiplier(multiplier);
}
