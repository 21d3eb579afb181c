/*
 * Turns what happens in the game into scenes of the story. Events and Process calls come in as a
 * condition type; the enabled rows of that type pass a throw of chance, their values are compared
 * with what happened, and those that fit are queued as GameEvent_GameStoryHint. Scenes can also be
 * asked for by tag or rebuilt from a saved event. Between reports it keeps the run of losses on a
 * stage and the names of rows already used since the last race began. Reports made before Awake
 * has set the instance are dropped.
 */
#include "campaign/CampaignEvents.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "foundation/Texts.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "guidance/story/EndingState.h"
#include "guidance/story/GameEvent_GameStoryHint.h"
#include "guidance/story/GameStoryHintActions.h"
#include "race/RaceEvents.h"
#include "raceui/RaceStates.h"
#include "services/Statistics.h"

// The first enabled row in table order wins when several share a value. An empty value finds
// nothing, or it would match the first row that leaves the field blank.
static const GameStoryHintMeta* FindStoryHint(std::string GameStoryHintMeta::*field, std::string_view value)
{
    for (const GameStoryHintMeta* hint : GameStoryManager::QueryAllStoryHints())
        if (!value.empty() && hint->*field == value)
            return hint;
    return nullptr;
}

// Text that is no number fails whatever the limit is, so such a row does not fire. With a limit of
// 4, "3" and "4" pass and "5" does not.
static bool IsAtMost(std::string_view numberInTable, int limit)
{
    const std::optional<int> number = ParseNumber<int>(numberInTable);
    return number && *number <= limit;
}

int StageFailsHistory::AddFail(const StageMetaVask* stage)
{
    // The exchange stores the new stage and hands back the one before, so one line both compares
    // and remembers. Losses on stages 5, 5 and 7 give 1, 2 and 1. A null stage leaves the count as
    // it was.
    if (stage)
        m_fails = std::exchange(m_stageId, stage->id()) == stage->id() ? m_fails + 1 : 1;
    return m_fails;
}

void StageFailsHistory::Reset()
{
    m_fails = 0;
    m_stageId = -1;
}

// Hints by their tag or name

std::vector<const GameStoryHintMeta*> GameStoryManager::QueryAllStoryHints()
{
    std::vector<const GameStoryHintMeta*> hints;
    // Disabled rows drop out here, and every search by tag, name or condition goes through this
    // list. A scene disabled since it was saved is therefore not restored either.
    for (const GameStoryHintMeta& hint : BaseModel::QueryAll<GameStoryHintMeta>())
        if (!hint.disable)
            hints.push_back(&hint);
    return hints;
}

void GameStoryManager::AddGameEvent(const GameStoryHintMeta& hint)
{
    GameNotifyManager::Add<GameEvent_GameStoryHint>(hint);
    GameNotifyManager::ForceUpdateEvents();            // it answers what has just happened
}

const GameStoryHintMeta* GameStoryManager::FindStoryHintByTag(std::string_view tagName)
{
    return FindStoryHint(&GameStoryHintMeta::tag, tagName);
}

void GameStoryManager::AddStoryHintByTag(std::string_view tagName)
{
    if (const GameStoryHintMeta* hint = FindStoryHintByTag(tagName))
        AddGameEvent(*hint);
}

void GameStoryManager::StartNowStoryHintByTag(std::string_view tagName)
{
    // The events are cleared only when the tag has a row; an unknown tag leaves the queue as it
    // is.
    if (FindStoryHintByTag(tagName))
        GameNotifyManager::ClearAllEvents(typeid(GameEvent_GameStoryHint));
    AddStoryHintByTag(tagName);
}

// Looks the row up again by name instead of handing out the event's own copy. The answer is null
// for another kind of event, and for a row that is now disabled or gone.
const GameStoryHintMeta* GameStoryManager::GetHintOf(const GameNotifyEvent& shown)
{
    const auto* hint = dynamic_cast<const GameEvent_GameStoryHint*>(&shown);
    return hint ? FindStoryHint(&GameStoryHintMeta::name, hint->hintMeta().name) : nullptr;
}

std::shared_ptr<GameNotifyEvent> GameStoryManager::RestoreHintEvent(const GameEventSaveData& block)
{
    // The saved block carries the row's name in stringData1 and the steps already done in
    // intData2. Without a name no row is found and nothing is restored.
    const std::string name = block.stringData1.value_or("");
    const auto* hint = FindStoryHint(&GameStoryHintMeta::name, name);
    return hint ? std::make_shared<GameEvent_GameStoryHint>(*hint, block.intData2) : nullptr;
}

// Hints by what happens

void GameStoryManager::Awake()
{
    constexpr float lookForUpgradesEvery = 1.1f;       // seconds
    instance = this;
    m_newUpgradesDetector = std::make_shared<NewUpgradesDetector>(lookForUpgradesEvery, true);
    m_subscriptions += m_newUpgradesDetector->NewUpgradesAvailableEvent.Subscribe([this](auto&, int) { Report(Condition::NewUpgradeAvailable); });
    m_subscriptions += Service<UpgradeService>().UpgradeProcessedEvent.Subscribe([this](auto...) { Report(Condition::UpgradeCompleted); });
    // A race start lets the rows marked onceBetweenRaces be tried again.
    m_subscriptions += GlobalEventSystem<RaceStartedEvent>::Subscribe([this](auto&) { m_onceBetweenRaces.clear(); });
    m_subscriptions += GlobalEventSystem<StageSelectedEvent>::Subscribe([this](const StageSelectedEvent& event)
    {
        ReportStage(Condition::StageSelected, event.stageMeta->id());
    });
    m_subscriptions += GlobalEventSystem<StageStartedEvent>::Subscribe([this](const StageStartedEvent& event)
    {
        // A start that carries no stage is not reported, as there is no id to compare.
        if (event.stageMeta)
            ReportStage(Condition::StageStarted, event.stageMeta->id());
    });
}

// New parts are looked for only while no hint waits: a remark on them would take its place, and that scene never comes again.
void GameStoryManager::Update()
{
    const bool isAtHome = States::IsCurrent<WorldMapState>() || Garage::IsOpen();
    // The detector is handed time only in such frames, so it stands still everywhere else.
    if (isAtHome && !GameNotifyManager::ContansEvent<GameEvent_GameStoryHint>())
        m_newUpgradesDetector->Update(Time::Delta());
}

// The callback answers whether the report has found a hint; an exclusive row then ends the search.
void GameStoryManager::ForEachOpenedHint(Condition type, const std::function<bool(const GameStoryHintMeta&)>& callback)
{
    for (const GameStoryHintMeta* hint : QueryAllStoryHints())
    {
        if (hint->openCondition.conditionType != type || std::ranges::count(m_onceBetweenRaces, hint->name) > 0)
            continue;
        // With a chance of 0.3 a throw of 0.29 passes and 0.3 itself does not. A row that loses
        // the throw has not been noted yet, so it gets another at the next report.
        if (hint->openCondition.chance <= Random::Value())
            continue;
        if (hint->onceBetweenRaces)
            m_onceBetweenRaces.push_back(hint->name);  // whether it fires or not
        // Rows that are not exclusive let the search go on, so one report can queue several
        // scenes.
        if (callback(*hint) && hint->exclusive)
            return;
    }
}

// Without a test the type alone is enough, as for upgrades. Otherwise the test sees the row's
// condition values after the throw of chance, and its answer decides both whether the scene is
// queued and whether an exclusive row ends the search.
void GameStoryManager::Report(Condition type, const std::function<bool(const GameStoryHintOpenCondition&)>& fires)
{
    if (!instance)
        return;
    instance->ForEachOpenedHint(type, [&](const GameStoryHintMeta& hint)
    {
        const bool isMet = !fires || fires(hint.openCondition);
        if (isMet)
            AddGameEvent(hint);
        return isMet;
    });
}

void GameStoryManager::ReportStage(Condition type, int stageId)
{
    Report(type, [stageId](const auto& condition) { return StageUtils::ParseStageId(condition.conditionValue1) == stageId; });
}

void GameStoryManager::ProcessNewChapterOpened(int chapterNumber)
{
    // A value that is no number parses to an empty optional, which equals no chapter.
    Report(Condition::NewChapterOpened, [=](const auto& condition) { return ParseNumber<int>(condition.conditionValue1) == chapterNumber; });
}

void GameStoryManager::ProcessTimedEventOpened(int timedEventId)
{
    Report(Condition::TimedEventEnter, [=](const auto& condition) { return ParseNumber<int>(condition.conditionValue1) == timedEventId; });
}

// The cars are all that the race allows, also those that he has not. In the pause of a race nobody speaks, and later it is out of place.
void GameStoryManager::ProcessRaceCarSelection(const StageMetaWrapper& race, const std::vector<const PlayerCarMetaVask*>& cars)
{
    if (States::IsCurrent<RacePlayState>())
        return;
    // Stays -1 when he owns none of the cars, and then nothing is reported.
    int best = -1;
    for (const PlayerCarMetaVask* car : cars)
        if (CarServiceManager::IsCarOwned(car->id()))
            best = std::max(best, Service<UpgradeService>().GetOveralCarRating(car->id(), false));
    // The row's value is the smallest gap at which it speaks. If the race asks for 300 and his
    // best car has 280, the gap is 20: a row with 15 fires, one with 25 does not. A car that just
    // meets the demand gives 0, which still reports.
    if (const int gap = race.requiredRating() - best; best >= 0 && gap >= 0)
        Report(Condition::LowCarsRating, [gap](const auto& condition) { return IsAtMost(condition.conditionValue1, gap); });
}

void GameStoryManager::ProcessCampaignRaceFinished(const StageMetaVask& stage, bool isWin)
{
    if (!instance)
        return;
    if (!isWin)
        return instance->ReportLoss(stage);
    instance->m_stageFailsHistory.Reset();
    // Further wins on a stage stay silent, unless its ending counts as missed.
    if (Statistics::GetNumberOfStageSuccessfulTries(stage.id()) <= 1 || EndingState::IsMissed(stage.id()))
        ReportStage(Condition::CompaignRaceCompleted, stage.id());
}

// Advice for this very stage comes before advice for any.
void GameStoryManager::ReportLoss(const StageMetaVask& stage)
{
    constexpr int anyStage = -1;
    const int fails = m_stageFailsHistory.AddFail(&stage);
    bool hasFired = false;
    // Two passes over the rows: first those that name this stage, then those for any. A hit in the
    // first pass leaves out the second.
    for (const int stageId : {stage.id(), anyStage})
    {
        ForEachOpenedHint(Condition::FailsSequence, [&](const GameStoryHintMeta& hint)
        {
            const GameStoryHintOpenCondition& condition = hint.openCondition;
            // Every negative stage id is folded into -1, which the second pass looks for. The
            // count is a lower bound: a row that asks for 2 losses also fits the third.
            if (std::max(StageUtils::ParseStageId(condition.conditionValue2), anyStage) == stageId && IsAtMost(condition.conditionValue1, fails))
            {
                AddGameEvent(hint);
                hasFired = true;
            }
            return hasFired;
        });
        // Advice starts the count anew, so a row that asks for 2 losses needs 2 more before it
        // fits again. A loss that brought no advice stays counted.
        if (hasFired)
            return m_stageFailsHistory.Reset();
    }
}
