#pragma once
// Where cars come into being. Whoever spawns one sends it OnSpawn and puts it on the road.
#include "engine/Math.h"
#include <string>

class BaseCar;
class PlayerCar;
class RivalCar;
struct PlayerCarAdvancedSpawnParams;

struct CarFactory
{
    // Null, and logged, for an unknown id or a car without a shape.
    static PlayerCar* CreatePlayerCar(int carId, const PlayerCarAdvancedSpawnParams* params = nullptr, bool policeLook = false);
    static RivalCar* CreateRivalCar(int carId, const Color& color);
    static BaseCar* CreateTrafficCarFromPrefab(const std::string& prefab);      // its path, as the traffic data has it
};
