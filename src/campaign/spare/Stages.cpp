/*
 * Answers questions about stages: which types a chapter holds, whether it has new ones, which are
 * open from the start and how their files are sorted. Chapters are read through ChapterManager's
 * stage lists, and an empty list answers no.
 */
#include "campaign/Campaign.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "foundation/Texts.h"
#include <regex>

bool StageUtils::DoesChapterHaveStage(int chapterId, StageType type)
{
    return std::ranges::count(ChapterManager::GetChainStageList(chapterId), type, &StageMetaVask::stageType) > 0;
}

bool StageUtils::DoesLastUnlockedChapterHaveStage(int campaignId, StageType type)
{
    return DoesChapterHaveStage(ChapterManager::GetLastUnlockedChapterId(campaignId), type);
}

std::string StageUtils::GetStageTypeInfo(StageType type, StageTypeInfo info)
{
    return info == StageTypeInfo::Caption ? GetStageCaption(type) : GetStageDescription(type);
}

// Hands out a copy, so changes to it don't reach the shared stage data.
std::optional<StageMetaVask> StageUtils::GetStageMetaClone(int stageId)
{
    const StageMetaVask* stage = GetStageMeta(stageId);
    return stage ? std::optional(*stage) : std::nullopt;
}

std::optional<std::pair<int, int>> StageUtils::GetStageFileSortKey(const std::string& name)
{
    std::smatch numbers;
    if (!std::regex_search(name, numbers, std::regex(R"(Stage[ \t]+(\d+)-(\d+))")))
        return {};
    // "Stage 3-12" gives (3, 12). Digits too many for an int become INT_MAX and sort last.
    return std::pair(TryParseInt(numbers.str(1)).value_or(INT_MAX), TryParseInt(numbers.str(2)).value_or(INT_MAX));
}

int StageUtils::CompareStageFileNames(const std::string& a, const std::string& b)
{
    const auto left = GetStageFileSortKey(a), right = GetStageFileSortKey(b);
    if (!left || !right)
        return left || right ? -1 : 0;
    // Compares numbers, not text: 3-9 comes before 3-12, as 9 - 12 is -3. The pattern admits no
    // minus sign, so the differences can't overflow.
    return left->first != right->first ? left->first - right->first : left->second - right->second;
}

int StageMetaWrapper::GetPlayerCarID() const
{
    return m_meta->carClassAcceptance == CarClassAcceptance::HardcodedCar ? hardcodedCarId() : -1;
}

bool StagesAvailability::HasNewStages(int raceChainId)
{
    return std::ranges::any_of(ChapterManager::GetChainStageList(raceChainId), [](const StageMetaVask* stage) { return IsNew(*stage); });
}

bool StageMetaVask::isInitiallyUnlocked() const
{
    const int campaign = CampaignsIds::ChapterIdToCampaignIdFast(raceChainId);
    // Open are the first stage of chain 0, the whole of a random campaign, and the first stage of
    // a valid mono campaign.
    return (raceChainId == 0 && order == 1) || CampaignsIds::IsRandomCampaign(campaign) || (order == 1 && CampaignsIds::IsValidMonoId(campaign));
}
