// The races beside the story.
#include "campaign/SideModesSaveData.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/model/XRace.h"
#include "campaign/sidemodes/NavigationInfo.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "core/Service.h"
#include "foundation/Lists.h"
#include "persistence/Persistence.h"
#include "services/Statistics.h"
#include <fmt/format.h>

bool CampaignsIds::IsRandomRaceChainId(int chainId)
{
    return TimedSpecialRaces::IsRandomRaceChain(chainId);
}

// X races

std::vector<const PlayerCarMetaVask*> XRace::GetXRaceCars() const
{
    return Map(GetXRaceCarIds(), BaseModel::GetById<PlayerCarMetaVask>);
}

// Goes through the whole list without stopping at a locked chain, so the last unlocked one in
// order wins even if there is a gap before it. Each chain's id is also the id of its campaign. The
// result is -1 when none is unlocked.
int XRace::GetLastUnlockedXChainId() const
{
    int last = -1;
    for (const int chainId : m_orderedChainIds)
        if (ChapterManager::GetCampaign(chainId)->IsChapterUnlocked(chainId))
            last = chainId;
    return last;
}

bool XRace::IsCompleted(const StageMetaVask& stage)
{
    return Statistics::GetNumberOfStageSuccessfulTries(stage.id()) > 0;
}

// Looks at the last unlocked chain alone; new stages in earlier chains don't count.
bool XRace::IsNewXStagesAvailable() const
{
    const int chainId = GetLastUnlockedXChainId();
    return chainId != -1 && StagesAvailability::HasNewStages(chainId);
}

const StageMetaVask* XRace::GetNextStage(const StageMetaVask& stage)
{
    const ChapterManager::Stages& stages = ChapterManager::GetChainStageList(stage.raceChainId);
    // A stage that is missing from its own chain is found at the end, so the index below goes one
    // further. In a list of three, the third stage asks for index 3 and a missing one for index 4,
    // both outside the list.
    const auto found = std::ranges::find(stages, stage.id(), &StageMetaVask::id);
    return SafeAt(stages, int(found - stages.begin()) + 1);
}

// Free races

void SpecialRacesSaveData::ClearStages()
{
    specialRacesDatas.clear();
    Save();
}

FreeRacePrefs& FreeRaceSaveData::GetOrCreatePrefs(int order)
{
    // The index operator creates a missing entry, which must then be told its own order. Nothing
    // is saved here; that is left to the caller.
    savedData[order].order = order;
    return savedData[order];
}

void FreeRaceSaveData::SetPurchased(int order, bool isPurchased)
{
    // The exchange sets the new value and returns the old one, so the record is written only on a
    // change.
    if (std::exchange(GetOrCreatePrefs(order).isPurchased, isPurchased) != isPurchased)
        Save();
}

bool FreeRaceManager::IsHaveCompletedChekpoints()
{
    const FreeRaceSaveData& saved = Record<FreeRaceSaveData>();
    return std::ranges::any_of(saved.savedData, [](const auto& entry) { return entry.second.lastRewardedCheckpoint >= 1; });
}

const StageMetaVask* FreeRideManager::GetStageMeta(int order)
{
    // The iterator from one call is compared with the end from another, so GetStagesMeta has to
    // hand out the same list by reference each time.
    const auto found = std::ranges::find(GetStagesMeta(), order, &StageMetaVask::order);
    return found == GetStagesMeta().end() ? nullptr : *found;
}

// A developer's own race

void CustomStageCheatSaveData::SetCustomStageData(int car, int chain, int order, const std::string& folder, const std::string& file)
{
    carId = car;
    chainId = chain;
    stageOrder = order;
    folderName = folder;
    fileName = file;
    Save();
}

std::string CustomStageCheatSaveData::levelResourcePath() const
{
    // A missing name counts like an empty one. The optionals are read only after both are known to
    // hold text.
    return folderName.value_or("").empty() || fileName.value_or("").empty() ? "" : *folderName + "/" + *fileName;
}

std::string GeneratedSpecialStages::ToString() const
{
    std::string text = fmt::format("[SR] Generated Stages for chapter {}[{}]: ", chapterId, seed);
    for (const auto& [name, stages] : {std::pair("Random", &random), {"Mono", &mono}, {"X", &x}})
    {
        text += fmt::format("\n------ {}: ({}): ------ ", name, stages->size());
        for (const auto& stage : *stages)
            text += fmt::format("\n[{}, id: {}, rating: {}, path: {}", stage->name, stage->id(), stage->requiredRating,
                                stage->levelResourcePath);
    }
    return text;
}

std::string NavigationInfo::ToString() const
{
    // Serves both lists. Each name brings its own line break, so two records A and B give "2 : "
    // and then A and B on lines of their own.
    const auto names = [](const auto& records)
    {
        return fmt::format("{} : {}", records.size(), Join("", Map(records, [](const auto* record) { return "\n" + record->name; })));
    };
    return fmt::format("[Navigation] NavigationInfo: (Click me!)\n>Stages {}\n>Containers: {}", names(GetStages()), names(GetContainers()));
}
