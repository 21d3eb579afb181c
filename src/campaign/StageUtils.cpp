/*
 * Answers questions about single stages by joining the stage records with the player's saved
 * progress. Ids are read from text, and stage types become localization keys and then words. The
 * progress questions combine tries, wins and places from Statistics with the locks in
 * UnlockedStagesSaveData. StagesAvailability builds on its own IsLocked, so a locked stage is
 * neither new nor completed there. Most of this only reads, but IsStageCompleted may write a place
 * into the save.
 */
#include "campaign/StageUtils.h"
#include "campaign/ProgressSaveData.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Log.h"
#include "foundation/Texts.h"
#include "persistence/Persistence.h"
#include "race/Race.h"
#include "services/Statistics.h"

// Stages named in texts

static std::optional<std::pair<int, int>> ReadNumberPair(std::string_view text, char separator)
{
    // Splits at the first separator; unless both sides are numbers there is no pair, and the
    // caller goes on to the next notation.
    const size_t middle = text.find(separator);
    if (middle == text.npos)
        return {};
    const std::optional<int> first = TryParseInt(text.substr(0, middle)), second = TryParseInt(text.substr(middle + 1));
    return first && second ? std::optional(std::pair(*first, *second)) : std::nullopt;
}

int StageUtils::ParseStageId(std::string_view text)
{
    // An id is the chain times 100 plus the order: 5003 and 2 give 500302. The sum is made in 64
    // bits, so a chain such as 21474837, which gives at least 2147483700, is refused with -1
    // instead of overflowing.
    const auto idOf = [](int64_t chain, int order) { return std::in_range<int>(chain * 100 + order) ? int(chain * 100 + order) : -1; };
    if (const auto place = ReadNumberPair(text, '_'))
        return idOf(place->first, place->second);
    // Text made only of opening brackets finds no other character; min turns that npos into the
    // full length, and nothing is left.
    text.remove_prefix(std::min(text.find_first_not_of('['), text.size()));
    // When nothing but closing brackets remains, npos + 1 wraps to 0 and the text becomes empty.
    text = text.substr(0, text.find_last_not_of(']') + 1);
    if (const auto place = ReadNumberPair(text, ':'))  // here chains are counted from 1
        return idOf(int64_t(place->first) - 1, place->second);
    return TryParseInt(text).value_or(-1);
}

// Words

static std::string StageTypeKey(const char* what, StageType type)
{
    // The what part is caption, description or target, and the type's name is put in lower case,
    // so the keys in the texts must be lower case too.
    return type == StageType::None ? "" : fmt::format("#ui_race_{}_{}", what, ToLower(ToString(type)));
}

static std::string StageTypeWords(const std::string& key)
{
    // None has an empty key, which is answered here without asking LocDB.
    return key.empty() ? "" : LocDB::Get(key);
}

std::string StageUtils::GetStageCaptionTag(StageType type) { return StageTypeKey("caption", type); }
std::string StageUtils::GetStageDescriptionTag(StageType type) { return StageTypeKey("description", type); }
std::string StageUtils::GetStageTargetTag(StageType type) { return StageTypeKey("target", type); }
std::string StageUtils::GetStageCaption(StageType type) { return StageTypeWords(GetStageCaptionTag(type)); }
std::string StageUtils::GetStageDescription(StageType type) { return StageTypeWords(GetStageDescriptionTag(type)); }
std::string StageUtils::GetStageTarget(StageType type) { return StageTypeWords(GetStageTargetTag(type)); }

std::string StageUtils::GetStageTypeInfoTag(StageType type, StageTypeInfo info)
{
    // Whatever is not Caption gets the description.
    return info == StageTypeInfo::Caption ? GetStageCaptionTag(type) : GetStageDescriptionTag(type);
}

// Joins a place and a subject. The place is the chapter's name in the story, or the campaign's
// name for free and special races. The subject starts as the kind of stage and gives way to the
// car or the free race where those tell more.
std::string StageUtils::GetStageCaptionForNavigation(int raceChainId, int order)
{
    const StageMetaVask* stage = GetStageMeta(OrderAndRaceChainIdToStageId(order, raceChainId));
    if (!stage)
    {
        LogWarning(fmt::format("StageUtils -> GetStageCaptionForNavigation: stageMeta is null for raceChainId: {}, order: {}. "
                               "Return empty string!", raceChainId, order));
        return {};
    }
    const int campaignId = CampaignsIds::ChapterIdToCampaignIdFast(raceChainId);
    const RaceType type = RaceTypeOfCampaign(campaignId);
    std::string where, what = GetStageCaption(stage->stageType);
    if (const auto* chapter = BaseModel::GetById<RaceChainMetaVask>(raceChainId); chapter && CampaignsIds::IsStoryCampaign(campaignId))
        where = LocDB::Get(chapter->name);
    else if (type == RaceType::FreeRace || RaceTypeTraits::IsRaceSpecial(type))
        where = LocDB::Get(CampaignsIds::GetTag(campaignId));

    // The campaign's relative id is tried as a car id for every kind, so a match means something
    // only together with the test for a hardcoded car.
    const auto* car = BaseModel::GetById<PlayerCarMetaVask>(CampaignsIds::GetRelativeChainId(campaignId));
    if (car && RaceTypeTraits::IsRaceCarHardcoded(type))
        what = car->name;
    else if (type == RaceType::FreeRace && FreeRaceManager::GetFreeRaceInfo(order))
        what = FreeRaceManager::GetFreeRaceInfo(order)->GetName();
    return fmt::format("{} - {}", where, what);
}

// Progress

bool StageUtils::IsStageCompleted(int stageId)
{
    StageStatisticsSaveData& stats = Statistics::stageSaves();
    // Rank 0 means that no place is saved. A stage with wins but no place gets place 1 here, so
    // this question can change the profile.
    if (stats.GetFinishRankOnStage(stageId) == 0 && stats.GetNumberOfSuccessfulTries(stageId) > 0)
        stats.SetFinishRankOnStage(stageId, 1);
    const int rank = stats.GetFinishRankOnStage(stageId);
    // The worst place that still counts is looked up for the kind of the last race, not for a kind
    // derived from stageId.
    return rank >= 1 && rank <= GlobalParams::instance().general.raceMaxSuccessPosition(RaceContextData::lastRaceType);
}

// The stages of the side campaigns are all locked, so their gates need not be asked.
bool StageUtils::IsStageUnlockedForRace(const StageDropMetaVask& drop)
{
    const StageMetaVask* stage = GetStageMeta(drop.id());
    // An id without a stage answers false, and the null test must stay ahead of the dereference.
    return stage && Statistics::GetNumberOfStageSuccessfulTries(drop.id()) == 0 && !StagesAvailability::IsLocked(*stage);
}

const StageMetaVask* StageUtils::GetFirstStage(int campaignId, StageType type, bool onlyUnlocked)
{
    const int last = onlyUnlocked ? ChapterManager::GetLastUnlockedChapterId(campaignId) : ChapterManager::GetLastChapterId(campaignId);
    // Finds the lowest chain that has such a stage: with matches in chains 3 and 5 it takes 3. On
    // equal chains the strict comparison keeps the one already held. If last is -1, no stage
    // passes the filter.
    return BaseModel::FilteredAggregate<StageMetaVask>(
        [=](const StageMetaVask& stage) { return stage.stageType == type && stage.raceChainId >= 0 && stage.raceChainId <= last; },
        [](const StageMetaVask* best, const StageMetaVask* other) { return other->raceChainId < best->raceChainId ? other : best; });
}

std::optional<StageUtils::CountryFilters> StageUtils::GetCurrentCountryFilters()
{
    const auto* chapter = BaseModel::GetById<RaceChainMetaVask>(ChapterManager::Story().GetLastUnlockedChapterId());
    if (!chapter || chapter->mapCountryPoint == CountryPointType::None)
        return {};
    CountryFilters filters;
    std::vector<std::string> roads;
    for (const CountryPointStagesMetaVask& country : BaseModel::QueryAll<CountryPointStagesMetaVask>())
    {
        // The roads pile up, newest in front: after a country with a and b, one with c gets c, a,
        // b. The result therefore depends on the order of the records.
        roads.insert(roads.begin(), country.stagesNames.begin(), country.stagesNames.end());
        filters[country.countryType] = roads;
        // A None record still gets the roads gathered so far; only the countries after it start
        // from an empty list.
        if (country.countryType == CountryPointType::None)
            roads.clear();
    }
    return filters;
}

// Locked, new and completed

bool StagesAvailability::IsLocked(int raceChainId, int stageOrder)
{
    const int campaignId = CampaignsIds::ChapterIdToCampaignId(raceChainId);
    return Record<UnlockedStagesSaveData>().IsStageLocked(campaignId, stageOrder, raceChainId);
}

bool StagesAvailability::IsNew(const StageMetaVask& stage)
{
    // Any try ends the newness, won or not.
    return !IsLocked(stage) && Statistics::GetNumberOfStageTries(stage.id()) < 1;
}

bool StagesAvailability::IsCompleted(const StageMetaVask& stage)
{
    if (IsLocked(stage))
        return false;
    const CampaignModel* campaign = ChapterManager::GetCampaign(CampaignsIds::ChapterIdToCampaignId(stage.raceChainId));
    const StageMetaVask* next = campaign ? campaign->GetFirstAvaliableStage() : nullptr;
    // Ids grow with the chain first and the order second, so a smaller id lies earlier: 500209
    // comes before 500301. Without an open, unwon stage ahead only a win counts.
    return (next && stage.id() < next->id()) || Statistics::GetNumberOfStageSuccessfulTries(stage.id()) > 0;
}
