#pragma once
// What the rest of the game may ask about campaigns (docs/story.md).
// A campaign is a row of chapters, which the tables call race chains; a chapter is a row of stages.
#include "data/records/RewardRecords.h"
#include "engine/Object.h"
#include "track/road/TrackData.h"
#include <climits>
#include <functional>
#include <map>
#include <optional>

class CampaignModel;
class ContextOwner;
class StageMetaWrapper;                                // campaign/StageMetaWrapper.h: a race as it is offered
struct FreeRaceInfo;
struct FreeRideMetaVask;
struct FreeRidePrefs;
struct FreeRideRivalsDifficultyMeta;
struct RaceChainMetaVask;
struct StageMetaVask;
struct StoreItemMetaVask;
enum class GameSpaceType : int;
enum class UpgradeName : int;

// A campaign's chapters have the thousand ids from its own on; stage 3 of chapter 5000 is 500003.
// A one-make (mono) or X campaign belongs to one car, and its only chapter has the campaign's id.
struct CampaignsIds
{
    static constexpr int INVALID = -1, TUTORIAL = 999, MONO_ID_BASE = 1000, RANDOM = 3000, X_ID_BASE = 4000, STORY = 5000,
                         TIMED_EVENT_ID_BASE = 7000, MULTIPLAYER = 8000, FREE = 9000, FREE_RIDE = 10000;
    static constexpr int TYPICAL_CAMPAIGN_IDS_STEP = 1000;
    static constexpr int MONO_ID_MIN = 1000, MONO_ID_MAX = 1100, X_ID_MIN = 4000, X_ID_MAX = 4100;
    static constexpr int TIMED_EVENT_ID_MIN = 7000, TIMED_EVENT_ID_MAX = 7990;

    static int MONO_ID(int carId) { return MONO_ID_BASE + carId; }
    static int X_ID(int carId) { return X_ID_BASE + carId; }
    static int CarIdFromMonoId(int id) { return id - MONO_ID_MIN; }
    static int CarIdFromXId(int id) { return id - X_ID_MIN; }

    // Of campaigns
    static bool IsTutorial(int id) { return id == TUTORIAL; }
    static bool IsRandomCampaign(int id) { return id == RANDOM; }
    static bool IsStoryCampaign(int id) { return id == STORY; }
    static bool IsMultiplayer(int id) { return id == MULTIPLAYER; }
    static bool IsFreeRace(int id) { return id == FREE; }
    static bool IsFreeRide(int id) { return id == FREE_RIDE; }
    static bool IsValidMonoId(int id) { return id >= MONO_ID_MIN && id <= MONO_ID_MAX; }
    static bool IsValidXId(int id) { return id >= X_ID_MIN && id <= X_ID_MAX; }
    static bool IsTimedEvent(int id) { return id >= TIMED_EVENT_ID_MIN && id <= TIMED_EVENT_ID_MAX; }
    static bool IsCampaignIdAlwaysEqualsChainId(int id) { return IsValidMonoId(id) || IsValidXId(id); }
    static std::string GetName(int campaignId);        // for analytics; "Invalid", and logged, for unknown ones
    static std::string GetCurrentCampaignName();       // of the remembered race
    static const char* GetTag(int campaignId);         // the key of its name; the tutorial has none either

    // Of chapters
    static bool IsInCamp(int campaignId, int chainId) { return chainId >= campaignId && chainId < campaignId + TYPICAL_CAMPAIGN_IDS_STEP; }
    static bool IsTimedEventRaceChain(int chainId) { return IsInCamp(TIMED_EVENT_ID_BASE, chainId); }
    static bool IsRandomRaceChainIdForce(int chainId) { return IsInCamp(RANDOM, chainId); }
    static bool IsTimedEvent(int campaignId, int chainId) { return IsTimedEvent(campaignId) && IsTimedEventRaceChain(chainId); }
    static int GetRelativeChainId(int chainId) { return chainId % TYPICAL_CAMPAIGN_IDS_STEP; }
    static int ChapterIdToCampaignIdFast(int chapterId);       // by the number alone: all timed events are 7000, the tutorial -1
    static int ChapterIdToCampaignId(int chapterId);           // by its record; -1 without one
    static int ChapterIdToOrderInCampaign(int chapterId) { return chapterId - ChapterIdToCampaignId(chapterId) + 1; }

    // Of stages
    static int GetChapterIdFromStageId(int stageId);   // the tutorial's stages count as the story's first chapter
    static bool IsSpecialRaceStageId(int stageId);
    static int StageIdToOrderInCampaign(int stageId) { return ChapterIdToOrderInCampaign(GetChapterIdFromStageId(stageId)); }

    // Spare
    static int TIMED_EVENT_ID(int eventId) { return TIMED_EVENT_ID_BASE + eventId; }
    static bool IsStoryRaceChain(int chainId) { return IsInCamp(STORY, chainId); }
    static bool IsStory(int campaignId, int chainId) { return IsStoryCampaign(campaignId) && IsStoryRaceChain(chainId); }
    static bool IsRandomRaceChainId(int chainId);      // one from which random races are drawn: spare/SideModes.cpp
};

// Owns the campaigns' models, and opens stages and chapters as the player wins. A model (campaign/model/CampaignModel.h)
// answers all about its campaign:
//
//     const StageMetaVask* next = ChapterManager::Story().GetFirstAvaliableStage();
class ChapterManager : public Component
{
public:
    using Stages = std::vector<const StageMetaVask*>;

    static const CampaignModel* GetCampaign(int campaignId);   // null, and logged, without a model
    static const CampaignModel& Story() { return *GetCampaign(CampaignsIds::STORY); }
    static const Stages& GetChainStageList(int raceChainId);   // of any chain, by their order

    // After a race
    static void UpdateFinishRank(int finishRank, int stageId); // the best one stays
    static void OnStageComplete(int campaignId, int stageId);  // opens the next stage, or queues the chapter's reward
    static bool IsLastStage();                                 // the remembered race, in its chapter

    // The next chapter opens when the reward is claimed, not at the win.
    static bool IsCampaignWithChapterReward(int campaignId);
    static void CreateCompleteChapterGameEvent(int chapterId, int stageId, bool highestPriority);
    static void ClaimRewardForChapterAndClose(int campaignId, int chapterId, GameSpaceType space);
    static void FinishChapter(int campaignId, int chapterId, GameSpaceType space);     // pays once; unlocks and tells each time
    static void OnShowChapter(int campaignId, int chapterId);  // the story greets a chapter that is seen for the first time

    static bool IsStageCompleted(int stageId);                 // as StagesAvailability::IsCompleted
    static bool IsChapterCompleted(int chapterId);
    static int GetLastUnlockedChapterId(int campaignId);       // -1 when it has no chapters
    static int GetLastChapterId(int campaignId);               // 0 when it has none
    static bool IsStoryIn(int chapterId);                      // it is the latest that is open; 0 stands for any
    static bool IsNewRandomStagesAvailable();

    static void CheatStageCompleteWithRewarding(int campaignId, const StageMetaVask& stage);   // as if won at the first try

    // Spare: spare/Campaigns.cpp
    static void UnlockAllStages(int campaignId, int chapterId);
    static bool IsBossStage(int campaignId, const StageMetaVask& stage);
    static int GetNewMonoStagesCount();                        // for the cars that the player owns

private:
    static const CampaignModel* FindCampaign(int campaignId);
    static void Check();
    void Awake() override;

    std::map<int, Stages> m_stagesByChain;
    std::map<int, std::shared_ptr<const CampaignModel>> m_campaigns;
    Subscription m_profileReplaced;
};

// Which campaigns are open, and the way into them.
struct CampaignsManager
{
    static inline bool forceAnimateCampaignRaceChainNextTime = false;  // the next ContinueCampaign goes to the last race's chapter

    // A side campaign opens with a win in one stage of the story.
    static int GetCampaignLockStageId(int campaignId);                 // -1: it is always open
    static bool IsEnabled(int campaignId);
    static std::string GetCampaignLockDescription(int campaignId);     // "Opens in story chapter 2"

    static std::shared_ptr<StageMetaWrapper> CreateRaceMetaWrapper(int campaignId, const StageMetaVask& stage);
    static void SelectRace(const std::shared_ptr<StageMetaWrapper>& race);             // Select, and announces it once more

    // Shows the campaign at the chapter of that stage (-1: the last that is open), and on request the stage's preview.
    static void OpenCampaignRaceChain(ContextOwner& screens, int stageId, int campaignId, bool openStageForRace,
                                      std::function<void()> afterCallback = {});
    static void ContinueCampaign(ContextOwner& screens, int campaignId);
};

// What the rules need of the map's states and screens.
struct MapScreens
{
    using Action = std::function<void()>;              // may be empty

    // From any state.
    static void OpenStory(Action afterCallback);
    static void OpenFreeRide(Action afterCallback);
    static void OpenMultiplayer(Action afterCallback);
    static void OpenTimedEvent(Action afterCallback);                  // at once when the player is there already

    static void ShowChapter(ContextOwner& screens, int chapterId);     // once the story is open
    static bool ShowFreeRaces(ContextOwner& screens);                  // in place of the world map; false: it is not shown
    static void ContinueTimedEvent();                                  // once it is open

    static bool IsChapterMapOnTop();                   // of the story or of a timed event
    static void ShowPreview(std::shared_ptr<StageMetaWrapper> race, int campaignId);   // in place of its kind's `list`
};

struct ItemNavigation                                  // shows the races and containers in which an item is found
{
    static void ShowDrawing(ContextOwner& screens, int carId);

    // Spare: screens/spare/CarPartsNavigatorContext.cpp
    static void ShowCarPart(ContextOwner& screens, UpgradeName kind, int level, int carId, std::function<void()> onUpdate);
};

enum class FreeRaceRefusal { None, Open, OnlyInStore, NotEnoughSoft, NotEnoughHard };

// The long runs from checkpoint to checkpoint (campaign/sidemodes/FreeRaceInfo.h). Each is known by the order of its stage.
class FreeRaceManager : public Component
{
public:
    static const FreeRaceInfo* GetFreeRaceInfo(int order) { return Find(order); }      // both null when there is no such race
    static const StageMetaVask* GetStageMeta(int order);
    static std::vector<const FreeRaceInfo*> GetFreeRaceInfos();
    static bool showGhost();
    static void SetShowGhost(bool show);

    static FreeRaceRefusal CheckBuy(const FreeRaceInfo& race);         // for coins or gold
    static FreeRaceRefusal Buy(const FreeRaceInfo& race);
    static bool Purchase(const FreeRaceInfo& race);                    // once it is paid; false: the player has it already
    static bool Purchase(const std::string& storeItemId);              // also false when no race is that product

    static void SaveResult(int order, int checkPointsCount);           // the best one stays
    static void ClearNewRecord(int order);
    static void OnFreeRaceEnd(const std::string& raceId, int buyAttempts, bool isWin);

    // A checkpoint that was reached before pays less, and neither items nor experience: ask these before SaveResult.
    static std::optional<DropReward> GetNextCheckPointDropRewardOrNull(int order);
    static DropReward GetCheckpointDropReward(int order, int number);
    static std::vector<DropReward> GiveRewardsFor(int order, int count);               // of the first so many
    static std::vector<DropReward> GetFullRewards(int order) { return GiveRewardsFor(order, INT_MAX); }
    static DropReward GetSummOfDropReward(const std::vector<DropReward>& rewards);     // without items, like the next
    static DropReward GetDropRewardSummary(int order, int count, bool isWin);
    static std::vector<std::shared_ptr<InventoryItem>> GetGachaRewards(int order, int count);

    // Spare: spare/SideModes.cpp
    static bool IsHaveCompletedChekpoints();                           // in any of them

private:
    static FreeRaceInfo* Find(int order);
    void Awake() override;
    void Load();

    std::vector<std::shared_ptr<FreeRaceInfo>> m_infos;
    Subscription m_profileReplaced;
};

struct FreeRideInfo                                    // a road of the free ride
{
    int order = 0;                                     // the id of its record, and the order of its stage
    std::string stringId;
    bool isPurchased = false;
    const FreeRideMetaVask* raceMeta = nullptr;
};

// The roads of the free ride, what the player has done on them, and the bets of its duels.
class FreeRideManager : public Component
{
public:
    static const std::vector<FreeRideInfo>& GetFreeRideInfos();
    static const FreeRideInfo* GetFreeRideInfo(int order);             // null when there is no such road
    static bool IsLocked(int order);
    static std::shared_ptr<StageMetaWrapper> CreateRace(const FreeRideInfo& road);     // null: it has no stage

    // Once it is paid. False: there is no such thing, or the player has the road already.
    static bool Purchase(const FreeRideInfo* info);
    static bool Purchase(const std::string& storeItemId);
    static bool PurchaseTrackSettings(const std::string& storeItemId); // the right to shape the roads
    static bool isTrackSettingsAvailable();
    static const StoreItemMetaVask* GetTrackSettingsStoreItem();       // may be null

    // The row of the rival who is on the road; null only for an empty table.
    static const FreeRideRivalsDifficultyMeta* RandomizeDifficultyMeta();
    static const FreeRideRivalsDifficultyMeta* GetCurrentDifficultyMeta();
    static bool IsDuelPossible();                                      // the player has the bet and the fuel
    static void StartDuel();                                           // takes both
    static void GiveReward(bool isWin);

    static const FreeRidePrefs& GetPrefs(int order);
    static void AddRaceDuelStatistics(bool isWin, int order);
    static void AddRaceTotalStatistics(float distance, int order, float maxSpeed);     // km, km/h

    // Spare: spare/SideModes.cpp
    static const ChapterManager::Stages& GetStagesMeta() { return ChapterManager::GetChainStageList(CampaignsIds::FREE_RIDE); }
    static const StageMetaVask* GetStageMeta(int order);               // null when there is no such road

private:
    void Awake() override;
    void Load();

    std::vector<FreeRideInfo> m_infos;                                 // made once: races point to them
    const FreeRideRivalsDifficultyMeta* m_difficulty = nullptr;
    bool m_isTrackSettingsAvailable = false;
    Subscription m_profileReplaced;
};
