#pragma once
// What a race pays: the stage's reward, and coins for every trick. All lines are written into the summary, and then paid.
#include "race/RaceScores.h"

struct DropReward;
struct TimedEventRaceBonusesMeta;

class IRaceScoresProvider
{
public:
    virtual ~IRaceScoresProvider() = default;
    virtual void AddDropBonusesAndUnlockStagesIfPossible(RaceScores& scores, int stageId) = 0;
};

// In the main game a trick is worth a share of the stage's coins, and only to a winner; a free race pays a smaller one to all.
class RaceScoresDependentProvider : public IRaceScoresProvider
{
public:
    void AddDropBonusesAndUnlockStagesIfPossible(RaceScores& scores, int stageId) override;

    // With a reward for checkpoints it is a free race.
    static void CountReward(RaceSummary& summary, const RaceScores::Stat& stat, DropReward reward, const DropReward* checkpoints = nullptr);
};

// In a timed event each trick has its price, won or lost.
class RaceScoresFixedProvider : public IRaceScoresProvider
{
public:
    void AddDropBonusesAndUnlockStagesIfPossible(RaceScores& scores, int stageId) override;

    static void CountReward(RaceSummary& summary, const RaceScores::Stat& stat, const DropReward& reward,
                            const TimedEventRaceBonusesMeta& bonuses);
};
