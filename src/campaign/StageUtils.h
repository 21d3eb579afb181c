#pragma once
// Questions about single stages. A stage is "completed" in three senses, and each has its use:
//
//     CampaignModel                       it was won once                                   chapters and their rewards
//     StageUtils::IsStageCompleted        its best place is good enough                     cards, offers, rewards
//     StagesAvailability::IsCompleted     it was won, or lies before the first open one     the points on the map
#include "data/records/StageRecords.h"
#include <map>
#include <optional>

struct StageUtils
{
    using CountryFilters = std::map<CountryPointType, std::vector<std::string>>;

    static const StageMetaVask* GetStageMeta(int stageId) { return BaseModel::GetById<StageMetaVask>(stageId); }
    static int ParseStageId(std::string_view text);    // "5003_2", "[5004:2]" or "[500302]"; -1 for anything else

    // A kind of stage in words: its key, and the text in the player's language. Empty for None.
    static std::string GetStageCaptionTag(StageType type);
    static std::string GetStageDescriptionTag(StageType type);
    static std::string GetStageTargetTag(StageType type);
    static std::string GetStageTypeInfoTag(StageType type, StageTypeInfo info);
    static std::string GetStageCaption(StageType type);
    static std::string GetStageDescription(StageType type);
    static std::string GetStageTarget(StageType type);
    static std::string GetStageCaptionForNavigation(int raceChainId, int order);       // "Texas - Duel"

    static bool IsStageCompleted(int stageId);         // a win from before places were kept is saved as a first place
    static bool IsStageUnlockedForRace(const StageDropMetaVask& drop);                 // open, and not yet won

    // These search all chains up to the campaign's last one, also those of other campaigns.
    static const StageMetaVask* GetFirstStage(int campaignId, StageType type, bool onlyUnlocked);
    static bool IsStageTypeExist(int campaignId, StageType type) { return GetFirstStage(campaignId, type, false); }
    static bool IsStageTypeUnlocked(int campaignId, StageType type) { return GetFirstStage(campaignId, type, true); }

    // For each country its roads and those of the countries before it. Empty while the story is in none.
    static std::optional<CountryFilters> GetCurrentCountryFilters();

    // Spare: spare/Stages.cpp
    static bool DoesChapterHaveStage(int chapterId, StageType type);
    static bool DoesLastUnlockedChapterHaveStage(int campaignId, StageType type);
    static std::string GetStageTypeInfo(StageType type, StageTypeInfo info);
    static std::optional<StageMetaVask> GetStageMetaClone(int stageId);

    // "Stage 2-9" comes before "Stage 2-10".
    static std::optional<std::pair<int, int>> GetStageFileSortKey(const std::string& name);

    // Sort by the key instead: a name with numbers and one without give -1 either way round.
    static int CompareStageFileNames(const std::string& a, const std::string& b);
};

// Only the story and timed events keep how far they are open: every other stage is locked here, and so never new or completed.
struct StagesAvailability
{
    static bool IsLocked(int raceChainId, int stageOrder);
    static bool IsLocked(const StageMetaVask& stage) { return IsLocked(stage.raceChainId, stage.order); }
    static bool IsNew(const StageMetaVask& stage);     // open, and never tried
    static bool IsCompleted(const StageMetaVask& stage);

    // Spare: spare/Stages.cpp
    static bool HasNewStages(int raceChainId);
};
