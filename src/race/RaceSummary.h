#pragma once
// The result of a race. It outlives the race: the screens behind the finish read it.
#include <memory>
#include <optional>
#include <vector>

struct InventoryItem;

struct RaceSummary
{
    static inline std::shared_ptr<RaceSummary> current;        // of this race, or of the last; null before the first

    std::optional<int> stageId;
    bool isCompletionSuccessful = false;
    bool usedBoosters = false;
    bool forceExit = false;                // the player left
    float timeSpent = 0;                   // seconds; 0: not finished
    int finishRank = 0;                    // the place, or the class of the result; -1: none
    const char* whyLost = nullptr;         // key of a text, for WhyRaceIsLost; null when there is nothing to tell
    float distance = 0;                    // metres that a free race has led him
    int driftPoints = 0, driftPointsWanted = 0;
    float maxSpeedKph = 0;

    // What it paid, in coins unless named otherwise
    int totalCoinsReward = 0, bonusCoinsReward = 0;
    int goldReward = 0, bonusGoldReward = 0, experienceReward = 0;
    int raceBonusValue = 0;                // for the place
    int overtakesCount = 0, overtakesValue = 0;
    int overtakesX2Count = 0, overtakesX2Value = 0;
    int driftBonusSeconds = 0, driftBonusValue = 0;
    int cleanBonusValue = 0, nitroBonusValue = 0, vipAdditionalCashBonus = 0;
    int racePointsGathered = 0, racePointsValue = 0;
    int checkpointsReachedCount = 0, checkpointsReachedValue = 0;
    std::vector<std::shared_ptr<InventoryItem>> inventoryItems;        // only to be shown: the inventory has them already
};
