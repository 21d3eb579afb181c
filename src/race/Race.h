#pragma once
// What the rest of the game may ask about races.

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
