#pragma once
// Where cars come into being. Whoever spawns one sends it OnSpawn and puts it on the road.
#include "engine/Math.h"
#include <functional>
#include <string>

class BaseCar;
class CurrentVisualSetup;
class PlayerCar;
class RivalCar;
struct PlayerCarAdvancedSpawnParams;

struct CarFactory
{
    // Null, and logged, for an unknown id or a car without a shape.
    static PlayerCar* CreatePlayerCar(int carId, const PlayerCarAdvancedSpawnParams* params = nullptr, bool policeLook = false);
    static RivalCar* CreateRivalCar(int carId, const Color& color);
    static BaseCar* CreateTrafficCarFromPrefab(const std::string& prefab);      // its path, as the traffic data has it
    static BaseCar* CreateGhostCar(int carId, const CurrentVisualSetup* setup); // without a colour; it touches only gates

    // The car comes in a later frame, with its engine off, or never if it is unknown. A new request ends the one before.
    static void CreateGarageCarAsync(int carId, std::function<void(PlayerCar&)> onDone, bool policeLook = false);

    // Gives a player's car its looks. One that is not made of parts wears its fixed body, whatever the set-up says.
    static void CreateCustomization(BaseCar& car, int carId, const CurrentVisualSetup* setup);
};
