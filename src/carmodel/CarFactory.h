#pragma once
// Where cars come into being. Whoever spawns one sends it OnSpawn and puts it on the road.
#include "engine/Math.h"
#include <functional>
#include <string>

class BaseCar;
class PlayerCar;
class RivalCar;
class SceneObject;
struct CurrentVisualSetup;
struct PlayerCarAdvancedSpawnParams;

struct CarFactory
{
    // Null, and logged, for an unknown id or a car without a shape.
    static PlayerCar* CreatePlayerCar(int carId, const PlayerCarAdvancedSpawnParams* params = nullptr, bool policeLook = false);
    static RivalCar* CreateRivalCar(int carId, const Color& color);
    static BaseCar* CreateTrafficCarFromPrefab(const std::string& prefab);      // its path, as the traffic data has it
    static BaseCar* CreateGhostCar(int carId, const CurrentVisualSetup* setup); // without a colour; it touches nothing

    // The car comes in a later frame, with its engine off, or never if it is unknown. A new request ends the one before.
    // While the player looks at it, the skins of its neighbours are painted.
    static void CreateGarageCarAsync(int carId, std::function<void(PlayerCar&)> onDone, bool policeLook = false,
                                     std::vector<int> neighbours = {});

    // Only to be looked at: it stands on the ground in its stock look, or in the one given, with the paint that the player chose.
    static SceneObject* CreateShowCar(int carId, const CurrentVisualSetup* setup, bool policeLook = false);

    // What the player's car wears now; its stock look where there is no profile.
    static CurrentVisualSetup GetSavedLook(int carId);

    // Gives a player's car its looks, all at once. Null is the stock look. One without a config wears its fixed body.
    static void CreateCustomization(BaseCar& car, int carId, const CurrentVisualSetup* setup);
};
