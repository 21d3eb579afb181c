#pragma once
// What the player has made of the races beside the story, and how hard rivals are for him.
#include "core/SaveData.h"
#include "data/records/StageRecords.h"
#include "track/road/TrackData.h"

struct SpecialStageData
{
    int stageId = 0;
    std::string levelResourcePath;                     // may come from a server: it becomes a file only through ResolvePath
    SpecialRaceSubType raceSubType = SpecialRaceSubType::None;
};

struct SpecialRacesData                                // drawn for one chapter of the story
{
    int chapterId = 0, seed = 0;
    std::vector<SpecialStageData> randomStages, monoStages, xStages;

    bool IsEmpty() const { return randomStages.empty() && monoStages.empty() && xStages.empty(); }
};

struct SpecialRacesSaveData : SaveDataBase
{
    std::vector<int> monoRaceSeen, xRaceSeen;          // cars
    bool randomRaceSeen = false;
    std::map<int, SpecialRacesData> specialRacesDatas; // by chapter

    SpecialRacesData* GetStagesData(int chapterId);
    void SetStagesData(int chapterId, SpecialRacesData data, bool save);
    bool RemoveAllDataExceptChapterIds(const std::vector<int>& chapterIds, bool save);     // whether any went

    bool HasNotSeenMonoRace(int carId) const { return std::ranges::count(monoRaceSeen, carId) == 0; }
    bool HasNotSeenXRace(int carId) const { return std::ranges::count(xRaceSeen, carId) == 0; }
    bool HasNotSeenRandomRace() const { return !randomRaceSeen; }
    void SetSeenMonoRace(int carId, bool isSeen) { SetSeen(monoRaceSeen, carId, isSeen); }
    void SetSeenXRace(int carId, bool isSeen) { SetSeen(xRaceSeen, carId, isSeen); }
    void SetSeenRandomRace(bool isSeen);

    // Spare: spare/SideModes.cpp
    void ClearStages();

private:
    void SetSeen(std::vector<int>& cars, int carId, bool isSeen);
};

struct FreeRacePrefs
{
    int order = 0;                                     // the race's id
    bool isPurchased = false;
    int lastRewardedCheckpoint = 0;
};

struct FreeRaceSaveData : SaveDataBase
{
    std::map<int, FreeRacePrefs> savedData;
    bool showGhost = true;

    void SetPrefs(const FreeRacePrefs& prefs);

    // Spare: spare/SideModes.cpp
    FreeRacePrefs& GetOrCreatePrefs(int order);        // a new one is not saved
    bool IsPurchased(int order) { return GetOrCreatePrefs(order).isPurchased; }
    void SetPurchased(int order, bool isPurchased);
};

struct FreeRidePrefs
{
    int order = 0;                                     // the road's id
    bool isPurchased = false;
    int totalWins = 0, currentWinStreak = 0, bestWinStreak = 0;
    float distance = 0, maxSpeed = 0;
};

struct FreeRideSaveData : SaveDataBase
{
    std::map<int, FreeRidePrefs> savedData;
    int selectedCard = 1;                              // only stored

    FreeRidePrefs& GetOrCreatePrefs(int order);        // a new one is not saved
    void SetPrefs(const FreeRidePrefs& prefs);
    bool IsPurchased(int order) { return GetOrCreatePrefs(order).isPurchased; }
};

struct TrackSaveData : SaveDataBase                    // the player's own taste for the roads of the free ride
{
    std::map<int, TrackCustomData> savedData;          // by stage

    TrackCustomData& GetOrCreateTrackData(int stageId) { return savedData[stageId]; }
    void SetTrackDataForStage(const TrackCustomData& trackData, int stageId);
};

struct DifficultyCompensatorCoeffState
{
    float value = 0;
    int counter = 0;
};

struct DifficultyCompensatorSaveData : SaveDataBase
{
    using Coeffs = std::map<StageType, DifficultyCompensatorCoeffState>;

    // All kinds of stages that can adapt to the player. Their places are stored, so a new kind goes to the end.
    static constexpr std::array stageTypes = {
        StageType::SoloRace, StageType::Race, StageType::Knockout, StageType::Duel,
        StageType::CleanRide, StageType::Points, StageType::Police, StageType::Elimination,
    };
    std::vector<DifficultyCompensatorCoeffState> states;               // in that order

    void SaveCoeffs(const Coeffs& coeffs);
    void LoadCoeffs(Coeffs& coeffs) const;             // those that are not stored stay as they are
    static int StageTypeToIndex(StageType stageType);  // throws for a type that is not in the list

    // Spare
    static StageType IndexToStageType(int index)       // None for a place beyond the list
    {
        return size_t(index) < stageTypes.size() ? stageTypes[size_t(index)] : StageType::None;
    }
};

struct CustomStageCheatSaveData : SaveDataBase         // the race that a developer has put together
{
    int carId = 0, chainId = 0, stageOrder = 0;
    std::optional<std::string> folderName, fileName;

    // Spare: spare/SideModes.cpp
    bool IsEmpty() const { return carId < 1; }
    void SetCustomStageData(int car, int chain, int order, const std::string& folder, const std::string& file);
    std::string levelResourcePath() const;             // may come from a server: it becomes a file only through ResolvePath
};
