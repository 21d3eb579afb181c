#pragma once
// What the rest of the game may ask about the look of cars.
#include "engine/Object.h"

class CarPopExhaust : public Component                 // back-fire
{
};
