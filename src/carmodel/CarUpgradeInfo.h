#pragma once
// How a car drives: from without any parts to with the best ones. Upgrades lie in between; IUpgrade::Apply adds them.
#include "engine/Object.h"
#include "vehicle/CarBaseDesc.h"
#include <functional>
#include <optional>

struct CarShape;
enum class UpgradeName : int;

class CarUpgradeInfo : public Component
{
public:
    CarBaseDesc minUpgrade, maxUpgrade;

    // A part replaces those of its kind below it, so each kind counts once. Level 0 is no part; above the best it is the best.
    CarBaseDesc AtLevels(const std::function<int(UpgradeName kind)>& levelOf) const;
};

// content/Cars/Physics/<name>.json: what a person tunes. Sizes follow from the shape.
struct CarPhysics
{
    CarDesc weakest, strongest;                // in the file `strongest` names only what is different

    static CarPhysics Load(const std::string& name);
    static std::optional<CarPhysics> Parse(std::string_view file, std::string& error);     // on any thread
};

// The body's box, where the wheels stand, and the profile with which each tyre fills the shape's wheel.
CarBaseDesc FitToShape(CarDesc desc, const CarShape& shape);
