#pragma once
#include "core/DynamicModel.h"
#include "race/RaceSummary.h"

class IRaceScoresProvider;
struct TrickInfo;

// Counts what a race pays for, from its start to its end.
class RaceScores : public DynamicModel
{
public:
    struct OvertakeComboReward
    {
        int comboMultiplier = 1;                       // which one of its chain
        int tricksCount = 0;
    };
    struct Stat
    {
        std::vector<OvertakeComboReward> comboRewardStat;      // in the order they were first done
        float driftSeconds = 0;
        float usedNitroPoints = 0;
        bool carWasDamaged = false;
    };

    std::shared_ptr<RaceSummary> raceSummary;          // from the start signal on
    Stat stat;

    void AddDropBonusesAndUnlockStagesIfPossible();    // once, when the race has ended; who left gets nothing
    static std::unique_ptr<IRaceScoresProvider> CreateRaceScoresProvider();    // of the main game, or of a timed event
    static int CeilingExperience(int exp, int round);

    void OnStart() override;
    void Update(float delta) override;

    // Spare: spare/RaceScores.cpp
    void StartTimerUnlimited();                        // the RaceTimer counts what is spent

private:
    void Begin();
    void CountTrick(const TrickInfo& trick);

    Subscription m_raceStarted;
    Subscriptions m_race;                              // until the race ends
};

inline RaceSummary* CurrentSummary()                   // null until the start signal
{
    const RaceScores* scores = DynamicModelManager::Get<RaceScores>();
    return scores ? scores->raceSummary.get() : nullptr;
}
