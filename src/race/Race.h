#pragma once
// What the rest of the game may ask about races.
#include "engine/Ref.h"
#include <map>
#include <memory>
#include <vector>

class BaseCar;
class PlayerCar;
class RacerCar;
class RivalCar;
class TrackSpline;
struct RivalsBehaviourModelMeta;
struct StageMetaVask;
enum class RaceType : int;

struct RaceContextData
{
    static inline RaceType s_lastRaceType{};     // of the race that is about to start, or was the last
};

struct RatingUtility
{
    // How far the car's rating lies above the one that the stage asks for.
    static int CalcRatingDelta(const StageMetaVask& stage, int carId, RaceType raceType) { return 0; }
};

struct DifficultyCompensatorProxy
{
    static float CompensateRaceTime(RaceType raceType, const StageMetaVask& stage) { return 0; }   // seconds
};

// All cars of a race in one order: the player's, the rivals, the traffic. Who spawns a car lists it here.
class CarsManager
{
public:
    Ref<PlayerCar> playerCar;
    std::vector<Ref<RivalCar>> rivals;
    std::vector<Ref<BaseCar>> trafficCars;

    int rivalCarsCount() const { return int(rivals.size()); }
    int racerCarsCount() const { return rivalCarsCount() + (playerCar ? 1 : 0); }
    int allCarsCount() const { return racerCarsCount() + int(trafficCars.size()); }
    RacerCar* GetRacerCar(int index) const;            // null past the end
    BaseCar* GetBaseCar(int index) const;
    BaseCar* FindCarByUID(int uid) const;              // of its AI agent
};

struct RacerInfo
{
    int position = 1;                                  // 1 is first
    bool failed = false, finished = false;
};

// The race that is on. Without one, the static questions answer null or false.
struct RaceGameCtx
{
    enum Option : uint32_t
    {
        AI_CopyFromPlayer = 1u << 20,                  // rivals get the engine of the player's car
        PoliceMode = 1u << 21,
        EliminationMode = 1u << 22,
        Multiplayer = 1u << 30,
        All = (1u << 24) - 1,
    };

    static inline RaceGameCtx* instance = nullptr;
    static inline bool isCarsStarted = true;

    uint32_t options = All;
    const StageMetaVask* stageMeta = nullptr;
    float finishDistance = 0;                          // metres from the start of the road; 0: none
    bool isPlaying = false;                            // from the start signal to the end of the race
    std::map<const RacerCar*, RacerInfo> racers;       // who take part
    CarsManager* carsManager = nullptr;
    Ref<TrackSpline> racingLine;
    int numberOfCopsActivated = 0;

    static PlayerCar* SafeGetPlayerCar();
    static bool IsPlayerCar(const RacerCar& racer);
    static bool HasFlag(Option option) { return instance && (instance->options & option) == option; }
    static bool IsPoliceMode() { return HasFlag(PoliceMode); }
    static const RacerInfo* GetRaceInfo(const RacerCar& racer);    // null when it takes no part
    static void EndRaceForOneCar(RacerCar& racer);
    static bool IsCarFinished(const RacerCar& racer)
    {
        const RacerInfo* info = GetRaceInfo(racer);
        return info && info->finished;
    }
};

// Keeps a rival near the player, as its behaviour model says. This one does nothing.
class IRubberBanding
{
public:
    virtual ~IRubberBanding() = default;
    virtual void OnSpawn() {}
    virtual void Update() {}
};

inline std::unique_ptr<IRubberBanding> GetRubberBanding(const RivalsBehaviourModelMeta* model, RacerCar& racer, int ratingDelta)
{
    return std::make_unique<IRubberBanding>();
}
