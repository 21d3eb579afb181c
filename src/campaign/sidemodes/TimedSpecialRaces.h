#pragma once
// Each open chapter of the story has a few races beside its line: random ones, one in a car of the player's, one in a lent car.
// All are drawn anew when one timer ends, when a chapter is completed, and for gold.
#include "core/Waits.h"
#include "data/records/StageRecords.h"
#include "foundation/Range.h"

// The races of one chapter. Each is a copy of its row in the table, which its descriptor and the race share.
struct GeneratedSpecialStages
{
    using Stages = std::vector<std::shared_ptr<StageMetaVask>>;

    int chapterId = 0;
    int seed = 0;                                      // of their places on the map
    Stages random, mono, x;

    Stages all() const;

    // Spare: campaign/spare/SideModes.cpp
    std::string ToString() const;
};

enum class SpecialRacesResetRefusal { None, NotOffered, NotEnoughHard };

class TimedSpecialRaces : public Component
{
public:
    static constexpr int CAMPAIGN_RANDOM_EASY = 3000, CAMPAIGN_RANDOM_NORMAL = 3010, CAMPAIGN_RANDOM_HARD = 3020;

    Signal<int, const GeneratedSpecialStages&> StagesGeneratedEvent;   // of that chapter
    Signal<> StagesClearedEvent;
    Signal<int64_t> TimerChangedEvent;                 // seconds until the next draw

    static bool IsStoryChapterUnlocked(int chapterId);

    bool isAvailable() const { return m_isAvailable; } // the story has opened them
    static int64_t timeLeft();                         // seconds
    const GeneratedSpecialStages* GetStages(int chapterId) const;      // null: none were drawn for it

    static std::shared_ptr<StageMetaVask> FindStageMeta(int stageId) { return FindStage(stageId).stage; }      // null: for none
    static int FindStoryChapterId(int stageId) { return FindStage(stageId).chapterId; }                        // -1

    // A random race is as hard as its kind says, whichever car starts in it. Boosters make it a little easier still.
    static void UpdateRandomStageRating(StageMetaVask& stage, int carId, int boostersCount);
    static int GetStageDeltaRating(SpecialRaceSubType subType);        // drawn anew each time

    static int resetCost();                            // gold
    SpecialRacesResetRefusal CheckBuyReset() const;
    SpecialRacesResetRefusal BuyReset();
    void ResetAndReGenerateAll();
    void TryGenerateAll();                             // the same, if the story has opened them by now

    // Spare
    static Range GetRandomRacesIdsRange() { return {3000, 3100}; }     // the chains that random races are drawn from
    static bool IsRandomRaceChain(int raceChainId) { return GetRandomRacesIdsRange().IsInRange(raceChainId); }

private:
    struct DrawnStage
    {
        int chapterId = -1;
        std::shared_ptr<StageMetaVask> stage;
    };
    static DrawnStage FindStage(int stageId);

    void Awake() override;
    void Update() override;
    bool CheckAvailability();
    void LoadAndUpdateState();
    void Load();
    void UpdateTimers();
    void GenerateAllStages();

    std::map<int, GeneratedSpecialStages> m_generatedStages;           // by chapter
    bool m_isAvailable = false;
    bool m_mayHaveOpened = false;                      // a race has ended; what it opens is known a moment later
    RareUpdate m_poll{RareUpdate::ONE_SECOND};
    Subscriptions m_subscriptions;
};
