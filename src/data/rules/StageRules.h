#pragma once
// What follows from a stage and its chain: finish, ranks and ratings. What the player's car changes is in race/StageModifiers.h.
#include "data/records/StageRecords.h"
#include <optional>

// The road and the rivals

inline bool HasFinish(const StageMetaVask& stage) { return stage.finishDistance > 0; }
inline int  GetRivalsCount(const StageMetaVask& stage) { return int(stage.rivalsData.size()); }
std::optional<float> GetTrackLength(const StageMetaVask& stage);           // metres, with the run-out; empty without a finish

// Ratings

int GetValidRequiredRating(const StageMetaVask* stage, RaceType raceType); // -1 without a stage

// How hard the stage is for the car. Null only for an empty table.
const StageDifficultyMeta* GetDifficulty(int carRating, int stageRating);
const StageDifficultyMeta* GetDifficulty(int carRating, int stageRating, int difficultyId);   // a fixed one, if there is one with that id

// Time and ranks: 1 is the best, -1 failed

int GetFinishRankForTime(const StageMetaVask& stage, float finishTime);
int GetFinishRankForDriftPoints(const StageMetaVask& stage, float driftPoints);

// Moves the value by a step for each point of difference, up or down by the sign of the step alone.
float GetModifiedValue(int ratingDelta, float baseValue, float modStepValue, float maxModValueAbs);
