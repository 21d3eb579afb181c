#pragma once
// What differs between the kinds of stages, one row a kind. The rest of the game asks the row and lists no kinds of its own:
//
//     if (Info(stage.stageType).isPursuit) ...
//
// The rules of a kind are a class in race/modes.
#include <array>
#include <cstdint>

enum class BoosterType : int;
enum class StageType : int;

struct StageKind
{
    enum class Clock : uint8_t { None, Left, Spent };                      // the time that the race display shows
    enum class Marker : uint8_t { Position, Health, Ghost, Duel };         // the badge over a rival
    enum class Goal : uint8_t { None, NextGate, Touches, DriftPoints };    // what the display shows beside place and time

    StageType type;
    Clock clock = Clock::None;
    Marker marker = Marker::Position;
    Goal goal = Goal::None;
    bool isWonByPlace = false;             // against rivals, so they are what adapts to a player who keeps losing
    bool rivalsDropOutInTurn = false;      // each has its own plan, and is harder than the one before
    bool hasRacePoints = false;            // to drive through
    bool isPursuit = false;                // the rivals are to be rammed
    bool isPolice = false;                 // the player drives a police car
    bool isOpenEnded = false;              // the road goes on and on, so nothing shows a way to the finish
    bool isModeOfItsOwn = false;           // no campaign mixes it with others: the campaign's name says it all
    std::array<BoosterType, 2> boosters;   // offered beside more revolutions
};

const StageKind& Info(StageType type);     // every kind has its row
bool IsOffered(BoosterType booster);       // before some race
