/*
 * Each struct is its own channel, told apart by its type. The enums are declared ahead with a
 * fixed int base, so they can be held by value here.
 */
#pragma once
// News of tutorials and notifications, on the global event bus.
#include "core/GlobalEventSystem.h"
#include <string>

class GameNotifyEvent;
enum class IntroStageResult : int;
enum class TutorialKeys : int;
enum class TutorialsSkipType : int;

struct TutorialKeyCompletedEvent { TutorialKeys key; };
struct TutorialFullyCompletedEvent {};
struct TutorialStartEvent { std::string name; };
struct TutorialFinishEvent { std::string name; };
struct SkipTutorialsEvent { TutorialsSkipType when; };
struct IntroStageResultEvent { IntroStageResult result; };
// The pointer is borrowed: GameNotifyManager releases the event right after raising this, so a
// listener must not keep it.
struct GameNotifyEventCompletedEvent { GameNotifyEvent* currentEvent; };
