#pragma once
// How a car drives: from without any parts to with the best ones. Upgrades lie in between; IUpgrade::Apply adds them.
#include "engine/Object.h"
#include "vehicle/CarBaseDesc.h"

struct CarShape;

class CarUpgradeInfo : public Component
{
public:
    CarBaseDesc minUpgrade, maxUpgrade;

    CarBaseDesc AtLevel(int level) const;      // with all parts up to that level; 0: none
};

// content/Cars/Physics/<name>.json: what a person tunes. Sizes follow from the shape.
struct CarPhysics
{
    CarDesc weakest, strongest;                // in the file `strongest` names only what is different

    static CarPhysics Load(const std::string& name);
};

CarBaseDesc FitToShape(CarDesc desc, const CarShape& shape);
