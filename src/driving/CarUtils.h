#pragma once
// Operations on cars that many parts of the game need. The most important one: who drives.
#include "driving/BaseCar.h"

enum class RaceCarControlType : int { AsPlayer, AsRival, AsTraffic, AsCop, ForIntro, ForFinish };

struct CarUtils
{
    static constexpr int CarLayer = 8, TrafficLayer = 17;    // of car bodies

    static float MPS2KPH(float speed) { return speed * 3.6f; }
    static float KPH2MPS(float speed) { return speed / 3.6f; }
    static float CalcPrediction(const BaseCar& car, float time, Vector3& delta);   // metres along the car's own axis

    // How exactly a car is simulated: traffic costs least.
    static void SetTrafficPhysicsMode(BaseCar& car) { SetPhysicsMode(car, true, false); }
    static void SetSimplePhysicsMode(BaseCar& car) { SetPhysicsMode(car, false, true); }
    static void SetAdvancedPhysicsMode(BaseCar& car) { SetPhysicsMode(car, false, false); }
    static bool HasAdvancedPhysicsMode(const BaseCar& car);
    static void SetStableIntegrationSteps(BaseCar& car);

    static void SetControlType(BaseCar& car, RaceCarControlType type);
    static void SetControlAsPlayer(BaseCar& car) { SetControlType(car, RaceCarControlType::AsPlayer); }
    static void SetControlAsRival(BaseCar& car) { SetControlType(car, RaceCarControlType::AsRival); }
    static void SetControlAsRival(BaseCar& car, float delay);                      // seconds of game time
    static void SetControlAsTraffic(BaseCar& car) { SetControlType(car, RaceCarControlType::AsTraffic); }
    static void SetControlAsCop(BaseCar& car) { SetControlType(car, RaceCarControlType::AsCop); }
    static void SetControlForIntro(BaseCar& car) { SetControlType(car, RaceCarControlType::ForIntro); }
    static void SetControlForFinish(BaseCar& car) { SetControlType(car, RaceCarControlType::ForFinish); }
    static void BrakeAndTurnOffControl(BaseCar& car) { SetControlForFinish(car); }
    static bool IsControlledByAI(const BaseCar& car);

    // Braking at a standstill selects reverse; in reverse the pedals change places.
    static void AutoReverse(BaseCar& car, float& accel, float& brake);

    // At which the car can still follow the racing line, m/s. Without one, or beyond its ends, there is no limit.
    static constexpr float NoSpeedLimit = 3.4028235e38f;
    static float GetRoadSpeedLimit(BaseCar& car);

    // Of a description with the wheels' places, or without: then they stay where the car has them. Empty for no text.
    static std::optional<BaseCar::BaseDesc> ParseCarBaseDesc(const BaseCar& car, std::string_view xml);

private:
    static void SetPhysicsMode(BaseCar& car, bool traffic, bool simple);
};
