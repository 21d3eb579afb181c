#pragma once
// News of a race, on the global event bus.
#include "core/GlobalEventSystem.h"
#include <string>

class RacerCar;
class StageMetaWrapper;
enum class CarDroppedOutType : int;
enum class StageResultType : int;

struct BeforeRaceStartedEvent {};
struct CountdownEndsEvent {};
struct RaceStartedEvent {};
struct RaceEndedEvent {};
struct AfterRaceFinishedEvent {};
struct StageStartedEvent { StageMetaWrapper* stageMeta; };
struct StageCompletedEvent { int stageId; StageResultType result; };
struct FreeRaceEndedEvent { std::string raceId; int buyAttempts; bool isWin; };
struct RadarWantedEvent { RacerCar* racerCar; };       // the player should see where this rival is
struct RadarUnwantedEvent { RacerCar* racerCar; };
struct RivalJoinedEvent { RacerCar* racerCar; };       // also long after the start
struct RacerCarDroppedOutEvent { RacerCar* racerCar; bool isPlayerCar; int position; };
struct ViolatorCarDroppedOutEvent { RacerCar* racerCar; CarDroppedOutType carDroppedOutType; };
struct CleanrideTouchesChangeEvent { int touchesLeft; };
