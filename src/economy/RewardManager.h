#pragma once
// What races, chapters and levels are worth, and the one order in which a reward is granted.
#include "data/records/RewardRecords.h"
#include "engine/Object.h"

struct ChapterRewardMeta;
struct SpecialRaceDropMetaVask;
struct StageMetaVask;
enum class RaceType : int;
enum class SpecialRaceSubType : int;

class RewardManager : public Component
{
public:
    // Of the race to come. It stays until the next one is set up, for the result screens.
    static void SaveReward(const DropReward& reward);
    static void SetRaceReward(const StageMetaVask& stage);
    static void SetRaceReward(int stageId);            // of its row in the stages' drops

    static DropReward GetRewardByResult(bool isWin, RaceType raceType, bool isFirstSuccessfulTry, int campaignId);
    static float GetFarmingRatio(RaceType raceType, bool isWin, bool isFirstSuccessfulTry);
    static const ChapterRewardMeta* GetChapterReward(int chapterId);
    static const SpecialRaceDropMetaVask* GetSpecialRaceReward(SpecialRaceSubType subType);    // as far as the story has come
    static DropReward GetFreeRaceCheckPointReward(int order, int checkPointNumber);
    static std::optional<DropReward> GetFreeRaceNextRewardOrNull(int order);
    static DropReward GetFreeRaceRewardByResult(bool isWin, bool isFirstSuccessfulTry, int order, int checkPointsCount);

    static void AddReward(const DropReward& reward);   // coins, gold, experience, items
    static void AddInventoryItems(const DropReward& reward);

    // Once for each level: its row's reward, and a full tank. Null when it was granted before, or there is no row.
    // `generatedItems` is told what its random items turned out to be.
    static const DropReward* GrantLevelReward(int level, std::vector<std::shared_ptr<InventoryItem>>* generatedItems = nullptr);

    // Spare: spare/Player.cpp
    static DropReward GetTimedEventReward(int campaignId);             // of all its chapters together

private:
    DropReward m_current;
};
