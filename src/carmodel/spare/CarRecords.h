#pragma once
// Records for whoever puts a car's look together by himself. They are not stored.
#include "carmodel/looks/CarSharedConfig.h"
#include "carmodel/parts/CarPart.h"
#include <functional>

// A car's kit and parts as whole items.
struct PlayerCustomizationCarPrefs
{
    int carId = -1;
    std::optional<CarBodyKitItem> currentBodykit;
    std::vector<BodyPartItem> installedPartItems;

    void Init(int id);                                                 // with the kit that the car comes with
};

// For something that is wanted on a car and is no part of it.
struct CarComponentAssetRequest
{
    enum class State { Requested, Loaded, Instanced, Completed };

    State state = State::Requested;
    std::string path;
    std::function<void(const std::string& path, SceneObject& instance)> onInstance, onComplete;
    PartTemplate reference;
};
