#pragma once
// What the rest of the game may ask about races. Who takes part in one includes RaceManager.h or CarsManager.h as well.
#include "engine/Ref.h"
#include "track/course/SpeedMap.h"
#include "track/road/TrackData.h"
#include <memory>
#include <vector>

class BaseCar;
class CarsManager;
class CheckpointManager;
class CutsceneManager;
class IBaseTrack;
class PlayerCar;
class RaceManager;
class RacerCar;
class RezoAIManager;
class StageMetaWrapper;
class TrackSpline;
struct FreeRaceInfo;
struct FreeRideInfo;
struct RivalsBehaviourModelMeta;
struct StageMetaVask;
enum class RaceType : int;
enum class StageType : int;
enum class CarDroppedOutType : int { Damaged, Neutralized };   // how a rival left the race

// The race that is about to start, or was the last. The result screens still need it afterwards.
struct RaceContextData
{
    static inline int lastCampaignId = 5000;           // the story
    static inline RaceType lastRaceType{};
    static inline const StageMetaVask* lastStage = nullptr;
    static inline std::optional<TrackCustomData> lastTrackCustomData;
    static inline std::shared_ptr<StageMetaWrapper> raceMetaWrapper;

    static void RememberRace(std::shared_ptr<StageMetaWrapper> race, int campaignId);
    static void RememberRace(const StageMetaVask& stage, int campaignId, RaceType raceType, std::optional<TrackCustomData> custom = {});
    static int lastStageId();                          // -1: none yet
    static StageType lastStageType();                  // None: none yet
    static bool IsStageType(StageType type) { return type == lastStageType(); }

    static bool IsTutorial();
    static bool IsFreeRace();
    static bool IsFreeRide();
    static bool IsMultiplayer();
    static bool IsTimedEvent();
    static bool IsLastRaceSpecial();
    static const FreeRaceInfo* freeRaceInfo();         // null unless it was offered as a free race
    static const FreeRideInfo* freeRideInfo();

    // With easy drive the AI has the wheel. The switch belongs to the device, not to the profile.
    static std::optional<bool> ShowEasyDrive();        // whether this race offers it; empty before any was offered
    static bool IsEasyDriveActive();
    static void SetEasyDriveActive(bool active);

    // Spare
    static bool IsLastRaceCarHardcoded();
    static bool IsLastRaceBoundToLinearCampaign();
};

struct RaceTypeTraits
{
    static bool IsRaceSpecial(RaceType type);
    static bool IsRaceCarHardcoded(RaceType type);

    // Spare
    static bool IsRaceBoundToLinearCampaign(RaceType type);
};

struct RacerCarRaceInfo                                // how one racer stands
{
    Ref<RacerCar> racerCar;
    int lastPassedCheckpointIndex = -1;
    bool failed = false;                               // out of the race
    int position = 0;                                  // 1 is first; the place of arrival stays
    float finishTime = 0;                              // seconds of race time at which its race ended
    float timeLimit = 0;                               // seconds left, where the race has a limit

    bool finished() const { return finishTime > 0; }
    BaseCar& baseCar() const;
    float distanceFromStart() const;                   // metres
};

// The race that is on, from the loading of its road until it is left. Without one, the static questions answer null or false.
struct RaceGameCtx
{
    static inline RaceGameCtx* instance = nullptr;
    static inline bool isCarsStarted = true;

    std::shared_ptr<StageMetaVask> stageMeta;          // a copy: the race fills in times and rivals
    std::optional<TrackCustomData> trackData;
    float finishDistance = 0;                          // metres from the start of the road; 0: none
    bool isPlaying = false;                            // from the start signal to the end of the race
    std::vector<RacerCarRaceInfo> racers;              // who take part, the first in front; the RaceManager keeps their order
    IBaseTrack* track = nullptr;
    int seed = 0;                                      // that the road was laid by; 0 until it is
    Ref<TrackSpline> racingLine;
    SpeedMapCalculator speedMapCalculator;
    CarsManager* carsManager = nullptr;
    Ref<RaceManager> raceManager;
    Ref<RezoAIManager> aiManager;
    Ref<CheckpointManager> checkpointManager;
    Ref<CutsceneManager> cutsceneManager;
    int numberOfCopsActivated = 0;

    static void Create(const StageMetaVask& stage, std::optional<TrackCustomData> custom);     // one that is there stays
    static void Destroy();
    bool InitTrack();                                  // false, and logged: the stage's scene has no road for it

    // All cars on the road in one order: the player's, the rivals, the traffic. Null past the end.
    static int allCarsCount();
    static int racerCarsCount();
    static BaseCar* GetBaseCar(int index);
    static RacerCar* GetRacerCar(int index);

    static PlayerCar* SafeGetPlayerCar();
    static int playerCarId();                          // -1 without a car
    static bool IsPlayerCar(const RacerCar& racer);
    static bool IsPoliceMode();                        // the player drives a police car
    static bool IsMultiplayer();
    static RacerCarRaceInfo* GetRaceInfo(const RacerCar& racer);   // null when it takes no part; good until cars overtake
    static bool IsCarFinished(const RacerCar& racer);
    static void EndRaceForOneCar(RacerCar& racer);
};

// Keeps a rival near the player, as its behaviour model says. This one does nothing.
class IRubberBanding
{
public:
    virtual ~IRubberBanding() = default;
    virtual void OnSpawn() {}
    virtual void Update() {}
};

std::unique_ptr<IRubberBanding> GetRubberBanding(const RivalsBehaviourModelMeta* model, RacerCar& racer, int ratingDelta);
