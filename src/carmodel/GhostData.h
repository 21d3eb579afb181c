#pragma once
// A recorded run: whose car it was, and how it looked.
#include <memory>

class CurrentVisualSetup;

struct GhostData
{
    int carId = 0;
    int carColorId = 0;
    std::shared_ptr<const CurrentVisualSetup> carVisualSetup;      // null: as the car was built
};
