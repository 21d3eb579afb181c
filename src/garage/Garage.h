#pragma once
// What the rest of the game may ask about the garage.
#include "core/DynamicModel.h"
#include "race/Race.h"

class ContextOwner;
class PlayerCar;

class CarSelection : public DynamicModel
{
public:
    std::optional<int> currentCarId;
    Ref<PlayerCar> visibleCar;                 // the one on the floor

    static int GetRaceSelectedCarId() { return RaceContextData::raceCarId; }
    static void SetRaceSelectedCarId(int carId) { RaceContextData::raceCarId = carId; }
};

// Whatever leads to them is hidden while they are not there.
struct SettingsScreens
{
    static bool AreAvailable() { return false; }
    static void HideStackAndShowMenu(ContextOwner& screens) {}
    static void HideStackAndShowControls(ContextOwner& screens, bool countdownOnEscape) {}     // true: back counts 3, 2, 1
    static void SubstituteTopByControls(ContextOwner& screens) {}
    static void ShowSteeringTypes(ContextOwner& screens) {}
};
