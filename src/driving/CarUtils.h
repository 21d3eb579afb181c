#pragma once
// Operations on cars that many parts of the game need. The most important one: who drives.
#include "driving/BaseCar.h"
#include <functional>

class ClipPlayer;
class ParticleSystem;
struct CarColorMetaVask;
struct PlayerCarMetaVask;
struct RaceChainMetaVask;
struct RivalCarMetaVask;
struct SoundClip;
struct StageMetaVask;
enum class CarClass : int;
enum class StageType : int;

enum class RaceCarControlType : int { AsPlayer, AsRival, AsTraffic, AsCop, ForIntro, ForFinish };

struct CarUtils
{
    static float MPS2KPH(float speed) { return speed * 3.6f; }
    static float KPH2MPS(float speed) { return speed / 3.6f; }

    // How exactly a car is simulated: traffic costs least.
    static void SetTrafficPhysicsMode(BaseCar& car) { SetPhysicsMode(car, true, false); }
    static void SetSimplePhysicsMode(BaseCar& car) { SetPhysicsMode(car, false, true); }
    static void SetAdvancedPhysicsMode(BaseCar& car) { SetPhysicsMode(car, false, false); }
    static bool HasAdvancedPhysicsMode(const BaseCar& car);
    static void SetStableIntegrationSteps(BaseCar& car);

    static void SetControlType(BaseCar& car, RaceCarControlType type);
    static void SetControlAsPlayer(BaseCar& car) { SetControlType(car, RaceCarControlType::AsPlayer); }
    static void SetControlAsRival(BaseCar& car) { SetControlType(car, RaceCarControlType::AsRival); }
    static void SetControlAsTraffic(BaseCar& car) { SetControlType(car, RaceCarControlType::AsTraffic); }
    static void SetControlAsCop(BaseCar& car) { SetControlType(car, RaceCarControlType::AsCop); }
    static void SetControlForIntro(BaseCar& car) { SetControlType(car, RaceCarControlType::ForIntro); }
    static void SetControlForFinish(BaseCar& car) { SetControlType(car, RaceCarControlType::ForFinish); }
    static bool IsControlledByAI(const BaseCar& car);

    static float MeanWheelSpin(const Car& car, int first = WheelIndex::FrontLeft, int last = WheelIndex::Rear2Right);  // rad/s

    // Braking at a standstill selects reverse; in reverse the pedals change places.
    static void AutoReverse(BaseCar& car, float& accel, float& brake);

    // At which the car can still follow the racing line with this share of its grip, m/s. Without a line, or beyond its ends,
    // there is no limit.
    static constexpr float NoSpeedLimit = 3.4028235e38f;
    static float GetRoadSpeedLimit(BaseCar& car, float gripShare = 1);

    // Things that belong to a car

    static SoundSource& AddAudioSource(const std::string& namePrefix, SceneObject& parent, const SoundSource* model,
                                       std::shared_ptr<const SoundClip> clip, bool loop);      // a copy of the model, if there is one
    static void DestroyAudioSource(Ref<SoundSource>& source);
    static ParticleSystem* AddParticleSystem(const SceneObject* model, SceneObject& parent);   // null without a model that has one
    static void DestroyParticleSystem(Ref<ParticleSystem>& system);
    static void SetBodyColor(SceneObject& car, const Color& color);        // all parts whose name begins with "body"
    static void SetBodyColor(BaseCar& car, const Color& color) { SetBodyColor(car.object(), color); }
    static void AddWheelForces(Car& car);              // lets the scripts below its wheels find them
    static std::shared_ptr<const SceneObject> GetMarkerByStageType(StageType type);    // the badge over a rival; null: none

    // Cars to own and to choose from; in CarLists.cpp. An unknown id gives null or an empty text.

    using Cars = std::vector<const PlayerCarMetaVask*>;
    static const PlayerCarMetaVask* GetCarMetaVask(int carId);
    static std::string GetCarName(int carId);
    static const CarColorMetaVask* GetColorMeta(int colorId);
    static const CarColorMetaVask* GetColorMetaOfCar(int carId, int colorId);      // its usual one, if the table has no such paint
    static const CarColorMetaVask* GetColorMetaForSavedCar(int carId); // the player's own paint, or its usual one
    static int GetColorIdForSavedCar(int carId);
    static std::vector<const RivalCarMetaVask*> GetRivalCarMetaVasks(const std::vector<CarClass>& carClasses);
    static Cars GetCarsMetaVask(const std::vector<int>& carIds);

    static Cars GetAvailableCars(const StageMetaVask& stage, const RaceChainMetaVask* chain);    // the stage's own car, if it has one
    static Cars GetAvailableCars(const RaceChainMetaVask* chain);
    static Cars GetAllCarsSortedForPreview(CarClass maxCarClass, const std::vector<int>& disabledCars);
    static Cars SortForPreview(Cars cars, const RaceChainMetaVask* chain);                       // own, allowed and strong ones first

    static int GetFirstOwnedCarId();                   // -1: none

    // Spare
    static float CalcPrediction(const BaseCar& car, float time, Vector3& delta);   // metres along the car's own axis
    static void SetControlAsRival(BaseCar& car, float delay);                      // seconds of game time
    static void BrakeAndTurnOffControl(BaseCar& car) { SetControlForFinish(car); }

    // Of a description with the wheels' places, or without: then they stay where the car has them. Empty for no text.
    static std::optional<BaseCar::BaseDesc> ParseCarBaseDesc(const BaseCar& car, std::string_view xml);
    static std::vector<const RivalCarMetaVask*> GetRivalCarMetaVasks(int rating);
    static const RivalCarMetaVask* GetRivalCarMetaVask(int carId);
    static bool IsCarPurchased(int carId);
    static bool IsCarAvailable(int carId);
    static bool IsAvailableForRaceChain(const RaceChainMetaVask* chain, int carId);
    static ClipPlayer* AddAnimator(const SceneObject* model, SceneObject& parent);         // null without a model that has one
    static void DestroyAnimator(Ref<ClipPlayer>& animator);

private:
    static SceneObject& AddCopy(const SceneObject& model, SceneObject& parent);
    static void SetPhysicsMode(BaseCar& car, bool traffic, bool simple);
};
