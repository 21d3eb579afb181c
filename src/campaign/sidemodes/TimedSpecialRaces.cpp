/*
 * Draws the special races of each open story chapter, saves them, restores them and sets the
 * rating of a random one for the chosen car. A draw runs from the chapter's wanted kinds through
 * the stage chains to copies of table rows, which go into m_generatedStages and, in short form,
 * into the saved record. The rule against the same race in two chapters is checked on that record,
 * so it must be cleared before a full draw and each chapter saved before the next is drawn. The
 * timer, story progress and a purchase all lead to GenerateAllStages(), while a new profile goes
 * through Load(), which fills only what is lacking.
 */
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "campaign/CampaignEvents.h"
#include "campaign/SideModesSaveData.h"
#include "campaign/StageUtils.h"
#include "campaign/model/CampaignModel.h"
#include "campaign/model/XRace.h"
#include "core/Service.h"
#include "core/TimeTracker.h"
#include "data/records/SideModeRecords.h"
#include "data/records/StoryRecords.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Economy.h"
#include "economy/RewardManager.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/money/MoneyManager.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "foundation/Lists.h"
#include "guidance/GuidanceEvents.h"
#include "persistence/Persistence.h"
#include "persistence/PersistenceEvents.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include "services/Statistics.h"

GeneratedSpecialStages::Stages GeneratedSpecialStages::all() const
{
    // The list is new at each call, but its pointers lead to the same stages, so a change made
    // through it reaches the draw.
    Stages stages = random;
    AddRangeOnce(stages, mono);
    AddRangeOnce(stages, x);
    return stages;
}

namespace
{
using DrawnStages = GeneratedSpecialStages::Stages;

const GlobalParams::SpecialRacesParams& SpecialRacesTuning()
{
    return GlobalParams::instance().specialRacesParams;
}

CampaignModel::Chapters OpenStoryChapters()
{
    const CampaignModel::Chapters& all = ChapterManager::Story().GetChaptersChain();
    // Takes the unbroken run from the start: with chapters 1 and 2 open, 3 locked and 4 open, it
    // gives 1 and 2.
    return {all.begin(), std::ranges::find_if_not(all, TimedSpecialRaces::IsStoryChapterUnlocked, &RaceChainMetaVask::id)};
}

// A hint names a stage as "5000_4", or with the chain counted from 1 as "5001:4".
bool IsUnlockHint(const GameStoryHintMeta* hint)
{
    const int stageId = OrderAndRaceChainIdToStageId(SpecialRacesTuning().unlockStageOrder, SpecialRacesTuning().unlockRaceChainId);
    // The hint is compared by address with the table row that names the unlocking stage in either
    // of its two condition values.
    return hint && hint == BaseModel::Get<GameStoryHintMeta>([stageId](const GameStoryHintMeta& other)
    {
        return StageUtils::ParseStageId(other.openCondition.conditionValue1) == stageId ||
               StageUtils::ParseStageId(other.openCondition.conditionValue2) == stageId;
    });
}

// The draw

// A race that is won is won everywhere, so no two chapters may have the same.
bool IsDrawnElsewhere(int chapterId, int stageId)
{
    // Reads the saved record and not m_generatedStages. The chapter's own entry is passed over, so
    // its old draw doesn't stand in the way of a new one.
    return std::ranges::any_of(Record<SpecialRacesSaveData>().specialRacesDatas, [=](const auto& saved)
    {
        const auto& [otherId, draw] = saved;
        const auto has = [stageId](const auto& stages) { return std::ranges::count(stages, stageId, &SpecialStageData::stageId) > 0; };
        return otherId != chapterId && (has(draw.randomStages) || has(draw.monoStages) || has(draw.xStages));
    });
}

template<class T>
T TakeByChance(std::vector<T>& list)
{
    // The element leaves the list, so it can't be drawn twice. The list must not be empty; the
    // callers test that first.
    return PopAt(list, Random::RangeInt(0, int(list.size())));
}

// At least one, if the chain has any left on the roads that the player has been to by that chapter.
DrawnStages GenerateStages(const RaceChainMetaVask& chapter, SpecialRacesSubTypeCount wanted, int chainId, bool onlyNotTried)
{
    const std::optional<StageUtils::CountryFilters> filters = StageUtils::GetCurrentCountryFilters();
    // Null means no limit on roads: there are no filters, or none for this chapter's country.
    const std::vector<std::string>* roads = filters && filters->contains(chapter.mapCountryPoint) ? &filters->at(chapter.mapCountryPoint) : nullptr;
    ChapterManager::Stages candidates = Filter(ChapterManager::GetChainStageList(chainId), [&](const StageMetaVask* stage)
    {
        return (!onlyNotTried || Statistics::GetNumberOfStageTries(stage->id()) == 0) &&
               (!roads || std::ranges::count(*roads, stage->levelResourcePath) > 0) && !IsDrawnElsewhere(chapter.id(), stage->id());
    });
    DrawnStages drawn;
    // A wanted count of 0 still gives one race; a count of 3 with two candidates gives two. Each
    // is a copy, so the kind written into it doesn't touch the table.
    while (!candidates.empty() && int(drawn.size()) < std::max(wanted.count, 1))
        drawn.emplace_back(std::make_shared<StageMetaVask>(*TakeByChance(candidates)))->raceSubType = wanted.subType;
    return drawn;
}

DrawnStages GenerateRandomStages(const RaceChainMetaVask& chapter)
{
    const std::map<SpecialRaceSubType, int> chains = {{SpecialRaceSubType::RandomEasy, TimedSpecialRaces::CAMPAIGN_RANDOM_EASY},
                                                      {SpecialRaceSubType::RandomNormal, TimedSpecialRaces::CAMPAIGN_RANDOM_NORMAL},
                                                      {SpecialRaceSubType::RandomHard, TimedSpecialRaces::CAMPAIGN_RANDOM_HARD}};
    DrawnStages drawn;
    // Kinds without a chain here are skipped; Mono and X are drawn by GenerateStagesOfOneCar().
    for (const SpecialRacesSubTypeCount& wanted : chapter.specialRaces)
        if (chains.contains(wanted.subType))
            AddRangeOnce(drawn, GenerateStages(chapter, wanted, chains.at(wanted.subType), true));
    return drawn;
}

// From one of the chains, each of which belongs to a car.
DrawnStages GenerateStagesOfOneCar(const RaceChainMetaVask& chapter, SpecialRaceSubType subType, std::vector<int> chainIds)
{
    const auto wanted = std::ranges::find(chapter.specialRaces, subType, &SpecialRacesSubTypeCount::subType);
    DrawnStages drawn;
    // Chains are tried in random order until one yields a race. Each is taken out of the list as
    // it is tried, so the loop ends even if none does. A chapter that doesn't want this kind gets
    // nothing.
    while (wanted != chapter.specialRaces.end() && drawn.empty() && !chainIds.empty())
        drawn = GenerateStages(chapter, *wanted, TakeByChance(chainIds), false);
    return drawn;
}

// Only draws and does not save. The caller must pass the result to SaveDraw() before it draws for
// the next chapter, or both could get the same race.
GeneratedSpecialStages CreateStagesForChapter(const RaceChainMetaVask& chapter)
{
    const std::vector<int> ownCars = Filter(CarServiceManager::allVisibleCarsIds(), CarServiceManager::IsCarOwned);
    return {.chapterId = chapter.id(),
            .seed = Random::NewSeed(),
            .random = GenerateRandomStages(chapter),
            .mono = GenerateStagesOfOneCar(chapter, SpecialRaceSubType::Mono, Map(ownCars, CampaignsIds::MONO_ID)),
            .x = GenerateStagesOfOneCar(chapter, SpecialRaceSubType::X, Service<XRace>().GetOrderedChainIds())};
}

// Its saved form

std::vector<SpecialStageData> ConvertMetaVaskToStageData(const DrawnStages& stages)
{
    // Only the id, the road and the kind are saved; everything else is taken from the table again
    // when the draw is restored.
    return Map(stages, [](const auto& stage) { return SpecialStageData{stage->id(), stage->levelResourcePath, stage->raceSubType}; });
}

DrawnStages ConvertStagesDataToMetaVask(const std::vector<SpecialStageData>& saved)
{
    DrawnStages stages;
    for (const SpecialStageData& data : saved)
    {
        const StageMetaVask* row = StageUtils::GetStageMeta(data.stageId);
        if (!row)
        {
            LogWarning(fmt::format("TimedSpecialRaces -> ConvertStagesDataToMetaVask: can't clone stage: {}", data.stageId));
            // A stage that has left the table is dropped, so the restored list may be shorter than
            // the saved one, or empty.
            continue;
        }
        StageMetaVask& stage = *stages.emplace_back(std::make_shared<StageMetaVask>(*row));
        stage.raceSubType = data.raceSubType;
        // If the saved road can't be found as either type of file, the copy keeps the road of its
        // table row.
        if (FindResource(data.levelResourcePath, {".json", ".xml"}))   // or it was another server's road
            stage.levelResourcePath = data.levelResourcePath;
    }
    return stages;
}

void SaveDraw(const GeneratedSpecialStages& draw)
{
    SpecialRacesSaveData& saved = Record<SpecialRacesSaveData>();
    saved.SetSeenRandomRace(false);                    // these are news
    saved.SetStagesData(draw.chapterId, {draw.chapterId, draw.seed, ConvertMetaVaskToStageData(draw.random),
                                         ConvertMetaVaskToStageData(draw.mono), ConvertMetaVaskToStageData(draw.x)}, true);
}

GeneratedSpecialStages RestoreDraw(int chapterId)
{
    const SpecialRacesData* saved = Record<SpecialRacesSaveData>().GetStagesData(chapterId);
    // The empty draw tells Load() to make a new one.
    if (!saved)
        return {};
    return {chapterId, saved->seed, ConvertStagesDataToMetaVask(saved->randomStages), ConvertStagesDataToMetaVask(saved->monoStages),
            ConvertStagesDataToMetaVask(saved->xStages)};
}
}

// When they are drawn

void TimedSpecialRaces::Awake()
{
    // A completed chapter draws everything anew, even if the timer still has time left.
    m_subscriptions += GlobalEventSystem<ChapterCompletedEvent>::Subscribe([this](auto&) { TryGenerateAll(); });
    m_subscriptions += GlobalEventSystem<StageCompletedEvent>::Subscribe([this](auto&) { m_mayHaveOpened = true; });
    m_subscriptions += GlobalEventSystem<GameNotifyEventCompletedEvent>::Subscribe([this](const GameNotifyEventCompletedEvent& shown)
    {
        if (IsUnlockHint(GameStoryManager::GetHintOf(*shown.currentEvent)))
            TryGenerateAll();
    });
    m_subscriptions += GlobalEventSystem<PlayerDataHasAppliedFromServerEvent>::Subscribe([this](auto&)
    {
        CoroutineUtilities::CallOnNextFrame(*this, [this] { LoadAndUpdateState(); });  // when timers and chapters have the new profile
    });
    LoadAndUpdateState();
}

// The timer is only heeded on the chapter map, so no race is taken away while the player prepares for it or drives it.
void TimedSpecialRaces::Update()
{
    // The flag is cleared even when the races are open already, so a completed stage starts a draw
    // only if they were closed until then.
    if (std::exchange(m_mayHaveOpened, false) && !m_isAvailable)
        TryGenerateAll();
    if (!m_isAvailable || !MapScreens::IsChapterMapOnTop())
        m_poll.Reset(0);
    else if (m_poll.IsReady(Time::UnscaledDelta()))
        UpdateTimers();
}

// Also stores the answer in m_isAvailable, on which the other methods rely; ask it again when the
// story or the profile may have changed.
bool TimedSpecialRaces::CheckAvailability()
{
    return m_isAvailable = !StagesAvailability::IsLocked(SpecialRacesTuning().unlockRaceChainId, SpecialRacesTuning().unlockStageOrder);
}

void TimedSpecialRaces::LoadAndUpdateState()
{
    // Must come before the timer: it sets m_isAvailable for the new profile, and an expired timer
    // then replaces what was just restored.
    Load();
    if (m_isAvailable)
        UpdateTimers();
}

void TimedSpecialRaces::Load()
{
    m_generatedStages.clear();
    // While the races are closed the list is empty, so the next line removes every saved draw and
    // the loop below does nothing.
    const CampaignModel::Chapters chapters = CheckAvailability() ? OpenStoryChapters() : CampaignModel::Chapters();
    Record<SpecialRacesSaveData>().RemoveAllDataExceptChapterIds(Map(chapters, std::mem_fn(&RaceChainMetaVask::id)), true);
    if (!m_isAvailable)
        StagesClearedEvent.Raise();
    for (const RaceChainMetaVask* chapter : chapters)
    {
        GeneratedSpecialStages& draw = m_generatedStages[chapter->id()] = RestoreDraw(chapter->id());
        // Also true when none of the saved stages could be restored. The new draw is saved within
        // the loop, so that the next chapter sees it in IsDrawnElsewhere().
        if (draw.all().empty())
            SaveDraw(draw = CreateStagesForChapter(*chapter));
        StagesGeneratedEvent.Raise(chapter->id(), draw);
    }
}

void TimedSpecialRaces::UpdateTimers()
{
    // Below one second counts as run out. The new draw is made first, then the timer starts, and
    // listeners hear the time that is left after that.
    if (timeLeft() < 1)
    {
        GenerateAllStages();
        Service<TimeTracker>().SetupTimer(TimerNames::SPECIAL_RACES, SpecialRacesTuning().timedlifeTimeSeconds);
    }
    TimerChangedEvent.Raise(timeLeft());
}

void TimedSpecialRaces::GenerateAllStages()
{
    if (!m_isAvailable)
        return;
    // Has to precede the draw: random races that have been tried are left out, so old tries would
    // shrink the choice.
    StageStatisticsSaveData& statistics = Statistics::stageSaves();    // a stage that comes again is a new race
    if (std::erase_if(statistics.stageStats, [](const auto& entry) { return CampaignsIds::IsSpecialRaceStageId(entry.first); }) > 0)
        statistics.Save();
    Record<SpecialRacesSaveData>().RemoveAllDataExceptChapterIds({}, false);       // what lay there may come again, beside any chapter
    for (const RaceChainMetaVask* chapter : OpenStoryChapters())
    {
        const GeneratedSpecialStages& draw = m_generatedStages[chapter->id()] = CreateStagesForChapter(*chapter);
        // Inside the loop and not after it, because the next chapter's draw looks for taken stages
        // in the record.
        SaveDraw(draw);
        StagesGeneratedEvent.Raise(chapter->id(), draw);
    }
}

void TimedSpecialRaces::ResetAndReGenerateAll()
{
    // Relies on timeLeft() falling below 1 once the timer is gone; UpdateTimers() then draws at
    // once and starts a full period.
    Service<TimeTracker>().RemoveTimer(TimerNames::SPECIAL_RACES);
    UpdateTimers();
}

void TimedSpecialRaces::TryGenerateAll()
{
    // Availability is worked out afresh here, as the events that lead here may be the very ones
    // that open the races.
    if (CheckAvailability())
        ResetAndReGenerateAll();
}

// Who wins half of the new ones has his gold back. They bring as much as those that lie there.
int TimedSpecialRaces::resetCost()
{
    int gold = 0;
    for (const auto& [chapterId, draw] : Service<TimedSpecialRaces>().m_generatedStages)
        for (const std::shared_ptr<StageMetaVask>& stage : draw.all())
            if (const SpecialRaceDropMetaVask* pay = RewardManager::GetSpecialRaceReward(stage->raceSubType))
                gold += pay->reward.actualGold();
    // With a lowest price of 20, races that pay 100 in all cost 50 to replace, and races that pay
    // 30 cost 20 instead of 15. Halves are rounded down.
    return std::max(SpecialRacesTuning().timedResetCostHards, gold / 2);
}

// Changes nothing, so it can be asked at any time to decide what to show. Whether a reset is
// offered is settled before the price matters.
SpecialRacesResetRefusal TimedSpecialRaces::CheckBuyReset() const
{
    if (!m_isAvailable || !SpecialRacesTuning().showResetTimerButton)
        return SpecialRacesResetRefusal::NotOffered;
    return MoneyManager::main().IsEnoughHard(resetCost()) ? SpecialRacesResetRefusal::None : SpecialRacesResetRefusal::NotEnoughHard;
}

SpecialRacesResetRefusal TimedSpecialRaces::BuyReset()
{
    if (const SpecialRacesResetRefusal refusal = CheckBuyReset(); refusal != SpecialRacesResetRefusal::None)
        return refusal;
    // The price comes from the races that lie there now, so it must be taken before they are
    // replaced.
    if (timeLeft() > 0)                                // else they have fallen due for nothing while he was being asked
        MoneyManager::main().SubHard(resetCost());
    ResetAndReGenerateAll();
    return SpecialRacesResetRefusal::None;
}

// Questions

bool TimedSpecialRaces::IsStoryChapterUnlocked(int chapterId)
{
    return ChapterManager::Story().IsChapterUnlocked(chapterId);
}

int64_t TimedSpecialRaces::timeLeft()
{
    return Service<TimeTracker>().GetTimeLeft(TimerNames::SPECIAL_RACES, SpecialRacesTuning().timedlifeTimeSeconds);
}

const GeneratedSpecialStages* TimedSpecialRaces::GetStages(int chapterId) const
{
    // Points into the map. A new draw overwrites the entry in place and Load() clears the map, so
    // the pointer must not be kept across either.
    return m_generatedStages.contains(chapterId) ? &m_generatedStages.at(chapterId) : nullptr;
}

TimedSpecialRaces::DrawnStage TimedSpecialRaces::FindStage(int stageId)
{
    for (const auto& [chapterId, draw] : Service<TimedSpecialRaces>().m_generatedStages)
        for (const std::shared_ptr<StageMetaVask>& stage : draw.all())
            if (stage->id() == stageId)
                return {chapterId, stage};
    return {};
}

// The rating of a random race

// The story's race of that kind for such a car. Bosses are a match of their own.
static const StageMetaVask* FindStoryRace(StageType type, int rating)
{
    const StageMetaVask* nearest = nullptr;
    for (const RaceChainMetaVask* chapter : ChapterManager::Story().GetChaptersChain())
        for (const StageMetaVask* stage : ChapterManager::GetChainStageList(chapter->id()))
            if (stage->stageType == type && stage->bossId == -1 &&
                (!nearest || std::abs(stage->requiredRating - rating) < std::abs(nearest->requiredRating - rating)))
                nearest = stage;
    return nearest;
}

// The road may be one of the first chapter and the car the fastest of all.
static void MatchRivals(StageMetaVask& stage)
{
    const StageMetaVask* like = FindStoryRace(stage.stageType, stage.requiredRating);
    // Not every kind need occur in the story without a boss, so an ordinary race of the nearest
    // rating stands in.
    if (!like)
        like = FindStoryRace(StageType::Race, stage.requiredRating);
    // An empty rival list must stop here, since size() - 1 below would wrap around.
    if (!like || like->rivalsData.empty())
        return;
    stage.aiCopyRatio = like->aiCopyRatio;
    for (size_t i = 0; i < stage.rivalsData.size(); ++i)
        stage.rivalsData[i].modelMeta = like->rivalsData[std::min(i, like->rivalsData.size() - 1)].modelMeta;
}

// A race against the clock asks for the time that the car needs on an empty road. Traffic costs a faster one more.
static int GetSlackForRating(StageType type, int rating)         // seconds
{
    constexpr int pointsForSecond = 30;
    // A rating of 600 gives 20 seconds, and so does 629, as the division drops the rest. Other
    // kinds of race get none.
    return type == StageType::SoloRace || type == StageType::CleanRide ? rating / pointsForSecond : 0;
}

// Writes into the stage itself, which the draw shares, and may be called again for another car or
// number of boosters. For a car that he doesn't own, the stage stays as it was.
void TimedSpecialRaces::UpdateRandomStageRating(StageMetaVask& stage, int carId, int boostersCount)
{
    if (!CarServiceManager::IsCarOwned(carId))
        return LogWarning(fmt::format("[SR] UpdateStageRating: car {} has wrong!", carId));
    // With a car of 600, a delta of 30, and two boosters at 15 each, the race is rated 600. The
    // old rating is kept for the time below.
    const int before = std::exchange(stage.requiredRating, std::max(Economy::GetOveralCarRating(carId) + GetStageDeltaRating(stage.raceSubType) -
                                     boostersCount * SpecialRacesTuning().deltaRatingForBooster, 0));     // below 0 would mean the chain's
    // Only the difference is added, so repeated calls don't pile up. From 300 to 600 the time
    // grows by 20 - 10 = 10 seconds; a change to 450 then takes 5 back.
    stage.raceTimeSetup.deltaTime += GetSlackForRating(stage.stageType, stage.requiredRating) - GetSlackForRating(stage.stageType, before);
    // Comes last, because the rivals are chosen by the rating just set.
    MatchRivals(stage);
}

int TimedSpecialRaces::GetStageDeltaRating(SpecialRaceSubType subType)
{
    const auto* kind = BaseModel::Get<SpecialRaceMetaVask>([subType](const SpecialRaceMetaVask& row) { return row.subType == subType; });
    // A kind without a row gives 0, and the race is then rated by the car and the boosters alone.
    return kind && kind->ratingDeltaMin != kind->ratingDeltaMax ? Random::RangeInt(kind->ratingDeltaMin, kind->ratingDeltaMax) : 0;
}
