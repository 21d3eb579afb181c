#pragma once
// What the rest of the game may ask about campaigns.
#include "data/records/RewardRecords.h"
#include "track/road/TrackData.h"
#include <optional>

class ContextOwner;
struct FreeRaceInfo;
struct FreeRideInfo;
struct FreeRideRivalsDifficultyMeta;
struct StageMetaVask;
enum class RaceType : int;
enum class UpgradeName : int;

struct CampaignsIds
{
    static constexpr int INVALID = -1, TUTORIAL = 999, MONO_ID_BASE = 1000, RANDOM = 3000, X_ID_BASE = 4000, STORY = 5000,
                         TIMED_EVENT_ID_BASE = 7000, MULTIPLAYER = 8000, FREE = 9000, FREE_RIDE = 10000;

    static bool IsValidMonoId(int id) { return id >= MONO_ID_BASE && id <= MONO_ID_BASE + 100; }
    static bool IsValidXId(int id) { return id >= X_ID_BASE && id <= X_ID_BASE + 100; }
    static bool IsRandomCampaign(int id) { return id == RANDOM; }
    static bool IsTutorial(int id) { return id == TUTORIAL; }
    static bool IsFreeRace(int id) { return id == FREE; }
    static bool IsFreeRide(int id) { return id == FREE_RIDE; }
    static bool IsMultiplayer(int id) { return id == MULTIPLAYER; }
    static bool IsTimedEvent(int id) { return id >= TIMED_EVENT_ID_BASE && id <= TIMED_EVENT_ID_BASE + 990; }
    static int ChapterIdToCampaignIdFast(int chapterId);
    static const char* GetTag(int campaignId);         // the key of its name; "Invalid", and logged, for the tutorial and unknown ones
};

// A race as it is offered to the player: its stage, and what goes with the way he came to it.
class IRaceMetaWrapper
{
public:
    virtual ~IRaceMetaWrapper() = default;
    virtual const StageMetaVask& GetMeta() const = 0;
    virtual RaceType raceType() const = 0;
    virtual std::optional<TrackCustomData> trackCustomData() const = 0;
    virtual bool showEasyDrive() const = 0;            // the player may hand the wheel to the AI
    virtual bool showRivalRadars() const = 0;
    virtual bool withViolators() const = 0;            // its rivals are to be rammed
    virtual const FreeRaceInfo* freeRaceInfo() const { return nullptr; }
    virtual const FreeRideInfo* freeRideInfo() const { return nullptr; }
};

// A stage of the story
class StageMetaWrapper : public IRaceMetaWrapper
{
public:
    explicit StageMetaWrapper(const StageMetaVask& meta) : m_meta(meta) {}

    const StageMetaVask& GetMeta() const override { return m_meta; }
    RaceType raceType() const override;
    std::optional<TrackCustomData> trackCustomData() const override { return {}; }
    bool showEasyDrive() const override;
    bool showRivalRadars() const override { return true; }
    bool withViolators() const override;
    bool easyDriveAllowedByStageType() const;

private:
    const StageMetaVask& m_meta;
};

// How far the player has come; nothing is kept yet.
struct ChapterManager
{
    static void UpdateFinishRank(int finishRank, int stageId) {}   // the best one stays
    static void OnStageComplete(int campaignId, int stageId) {}    // opens the next stage
    static bool IsStageCompleted(int stageId) { return false; }
    static int GetLastChapterId(int campaignId);                   // 0 when it has none
};

struct ItemNavigation                                  // shows the races and containers in which an item is found
{
    static bool IsAvailable() { return false; }
    static void ShowDrawing(ContextOwner& screens, int carId) {}
    static void ShowCarPart(ContextOwner& screens, UpgradeName kind, int level, int carId) {}
};

struct FreeRaceManager
{
    static void SaveResult(int order, int checkPointsCount) {}
    static DropReward GetCheckPointReward(int order, int checkPointNumber) { return {}; }
    static std::optional<DropReward> GetNextReward(int order) { return {}; }
    static DropReward GetRewardSummary(int order, int checkPointsCount, bool isWin) { return {}; }     // of all that were reached
};

struct FreeRideManager
{
    static const FreeRideRivalsDifficultyMeta* GetCurrentDifficultyMeta() { return nullptr; }  // of the duel; null: there is none
};
