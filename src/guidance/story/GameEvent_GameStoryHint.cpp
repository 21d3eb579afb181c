#include "guidance/story/GameEvent_GameStoryHint.h"
#include "campaign/Campaign.h"
#include "campaign/screens/WorldMapRootState.h"
#include "data/texts/LocDB.h"
#include "economy/Economy.h"
#include "engine/Log.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/Texts.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "guidance/screens/GamePause.h"
#include "guidance/screens/UIHighlightHelper.h"
#include "guidance/screens/UITutorFadeContext.h"
#include "guidance/story/EndingState.h"
#include "guidance/story/GameStoryHintActions.h"
#include "raceui/RaceStates.h"

static bool IsHintOnWorldMap()
{
    return States::IsCurrent<WorldMapState>();
}

static bool IsNoSceneComing()
{
    return !States::IsCurrent<LoadSceneState>() && !LoadingScreen::isShown();
}

// In the queue

bool GameEvent_GameStoryHint::IsRemark() const
{
    using enum GameStoryHintOpenConditionType;
    const GameStoryHintOpenConditionType type = m_hintMeta.openCondition.conditionType;
    return type == NewUpgradeAvailable || type == LowCarsRating || type == FailsSequence;
}

// It takes the place of the one that waits, unless that would take money from the player. A remark leaves a scene its place: that one
// comes only once.
bool GameEvent_GameStoryHint::IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const
{
    const auto isScene = [](const GameEvent_GameStoryHint& other) { return !other.IsRemark(); };
    if (IsRemark() && FindFirstInQueue<GameEvent_GameStoryHint>(queue, isScene))
        return false;
    if (m_hintMeta.highlight == GameStoryHintHighlightType::Campaign)  // the player is to open the story himself
        NeedOnlyMe<GameEvent_ShowRaceChainWindow>(queue, listToRemove);
    for (const auto& event : queue)
        if (dynamic_cast<const GameEvent_GameStoryHint*>(event.get()) && !event->IsOwing())
            listToRemove.push_back(event);
    return true;
}

bool GameEvent_GameStoryHint::IsOwing() const
{
    using Told = GameStoryHintOpenConditionType;
    const Told told = m_hintMeta.openCondition.conditionType;
    // With a win, with a new chapter, or led on to by another.
    const bool comesOnlyOnce = told == Told::CompaignRaceCompleted || told == Told::NewChapterOpened ||
                               (told == Told::None && m_hintMeta.targetPlace == GameStoryHintAppearPlace::InPlace);
    if (comesOnlyOnce && m_stepsDone < stepCount())
        return true;
    const auto paysInLine = [](const GameStoryDialogItem& line)
    {
        return line.reward.IsEssential() || (line.reward.hiddenUnlockCarId > 0 && !GrantGameStoryCommand::IsCarAlreadyOwned(line.reward));
    };
    const auto paysItself = [](const GameStoryHintAction& action)
    {
        return action.actionType == GameStoryHintActionType::GrantSoft || action.actionType == GameStoryHintActionType::PlayEnding;
    };
    const auto pays = [&](const GameStoryHintAction& action)           // or leads on to one that does
    {
        const GameStoryHintMeta* next = action.actionType == GameStoryHintActionType::EnqueueNextStoryHint
                                            ? GameStoryManager::FindStoryHintByTag(action.actionParams) : nullptr;
        return paysItself(action) || (next && std::ranges::any_of(next->actions, paysItself));
    };
    const int linesDone = std::min(m_stepsDone, lineCount()), actionsDone = std::min(m_stepsDone, stepCount()) - linesDone;
    return std::any_of(m_hintMeta.dialog.begin() + linesDone, m_hintMeta.dialog.end(), paysInLine) ||
           std::any_of(m_hintMeta.actions.begin() + actionsDone, m_hintMeta.actions.end(), pays);
}

// A hint that pays, or that would not come again, outlasts the run. Rows have no ids of their own, so it is found again by its name.
std::optional<GameEventSaveData> GameEvent_GameStoryHint::GetSaveData() const
{
    if (!IsOwing())
        return {};
    GameEventSaveData block = SaveAs(m_hintMeta.id(), m_stepsDone);
    block.stringData1 = m_hintMeta.name;
    return block;
}

bool GameEvent_GameStoryHint::IsCanShowNow(const Place& place)
{
    using At = GameStoryHintAppearPlace;
    if (dynamic_cast<UIModalWindowContext*>(place.topContext))
        return false;
    const bool isAtHome = place.state == State::WorldMap || place.state == State::Garage;
    const At target = m_hintMeta.targetPlace;
    if (target == At::Ending)
        return place.screen == Screen::CountedResult || isAtHome;
    if (target != At::None && target != At::RaceResults)               // to a result nobody travels: it is waited for
        return target == At::InPlace || isAtHome;

    switch (target == At::None ? m_hintMeta.openCondition.place : target)
    {
    case At::InPlace: return true;
    case At::WorldMap: return place.state == State::WorldMap;
    case At::WorldMapWithContext:
        return place.state == State::WorldMapWithContext || place.state == State::Story || place.state == State::Multiplayer ||
               place.state == State::FreeRide;
    case At::Story: return place.state == State::Story;
    case At::Multiplayer: return place.state == State::Multiplayer;
    case At::TimedEvent: return place.state == State::TimedEvent;
    case At::FreeRide: return place.state == State::FreeRide;
    case At::Garage: return place.state == State::Garage;
    case At::GarageWithContext: return place.state == State::GarageWithContext;
    case At::RaceStart: return place.state == State::RaceStart;
    case At::RaceResults: return place.screen == Screen::CountedResult || isAtHome;
    default: return isAtHome;
    }
}

// On the screen. Between its steps the interface is locked, so no press that was meant for a speaker reaches what lies behind.

bool GameEvent_GameStoryHint::StartShow(ContextOwner&)
{
    if (m_hintMeta.disable)
        return false;
    m_show = Show();
    return true;
}

Task GameEvent_GameStoryHint::Show()
{
    std::optional<GamePause> pause;
    if (States::IsCurrent<RaceStartState>())           // or the race would begin behind the speaker
        pause.emplace();
    m_lock.emplace();
    Travel();
    while (m_stepsDone < lineCount())
        co_await Say(m_stepsDone);
    co_await Until(IsNoSceneComing);
    while (m_stepsDone < stepCount())
    {
        const GameStoryHintAction& action = m_hintMeta.actions[size_t(m_stepsDone - lineCount())];
        if (action.actionType == GameStoryHintActionType::PlayEnding)
            co_await WatchEnding();                    // first, so that who quits in the middle sees it again
        const Condition hasArrived = Act(action);
        EndStep();
        if (hasArrived)                                // no wait without need: what ends with this hint is to be saved with its coins
            co_await Until(hasArrived);
    }
    m_lock.reset();

    ContextOwner* screens = ContextOwner::ofState();
    if (!screens)
    {
        LogError("Cannot properly execute a story hint action - context owner is null!");
        co_return;
    }
    UIHighlightHelper::Highlight(*screens, m_hintMeta.highlight);
    const Ref<UITutorFadeContext> overlay = screens->Get<UITutorFadeContext>();
    while (overlay && overlay->isActive())
        co_await NextFrame();
}

Task GameEvent_GameStoryHint::WatchEnding()
{
    m_lock.reset();
    States::State<EndingState>()->PlayFilm();
    co_await Until(IsHintOnWorldMap);
    m_lock.emplace();
}

void GameEvent_GameStoryHint::Release()
{
    StopTasks();
    m_lock.reset();
}

void GameEvent_GameStoryHint::Travel() const           // all places are next door, and open at once
{
    switch (m_hintMeta.targetPlace)
    {
    case GameStoryHintAppearPlace::WorldMap: WorldMapRootState::OpenWorldMap(); break;
    case GameStoryHintAppearPlace::Garage: WorldMapRootState::OpenGarage(); break;
    case GameStoryHintAppearPlace::ChapterScreen:
        CampaignsManager::OpenCampaignRaceChain(*ContextOwner::ofState(), -1, RaceContextData::lastCampaignId, true);
        break;
    case GameStoryHintAppearPlace::Ending: States::Change<EndingState>(); break;
    default: break;
    }
}

// In the same frame as what the step has paid: a kill neither loses nor repeats it.
void GameEvent_GameStoryHint::EndStep()
{
    const bool wasOwing = IsOwing();
    ++m_stepsDone;
    if (wasOwing)
        GameNotifyManager::Save();
}

void GameEvent_GameStoryHint::EndLine(int step)
{
    if (m_stepsDone != step)
        return;
    GrantGameStoryCommand::Execute(m_hintMeta.dialog[size_t(step)].reward);
    EndStep();
}

Task GameEvent_GameStoryHint::Say(int step)
{
    co_await Until(IsNoSceneComing);
    const GameStoryDialogItem line = WithHiddenCar(m_hintMeta.dialog[size_t(step)]);
    Ref<BaseContext> view;
    if (ContextOwner* screens = ContextOwner::ofState())
    {
        const auto take = [self = weak_from_this(), step]
        {
            if (const auto hint = self.lock())
                hint->EndLine(step);
        };
        if (line.reward.IsEssential())
            RewardScreens::ShowStory(*screens, line.reward, line.characterId, take);
        else
            MonologueManager::ShowMonologue(*screens, line, {}, MonologuePushMethodType::Push);
        view = screens->GetTopContextItem(false);
    }
    m_lock.reset();
    while (view && view->isActive())
        co_await EndOfFrame();                         // so the lock is back before the next frame's keys
    m_lock.emplace();
    EndLine(step);                                     // unless he has taken what it brings
}

// Hands over the car that the line gives, or finds the words for a player who has it already.
GameStoryDialogItem GameEvent_GameStoryHint::WithHiddenCar(GameStoryDialogItem line) const
{
    constexpr const char* CAR_OWNED_POSTFIX = "_car_owned";
    if (!GrantGameStoryCommand::IsCarAlreadyOwned(line.reward))
    {
        GrantGameStoryCommand::ExecuteHiddenCar(line.reward);
        return line;
    }
    const std::string message = line.messageLocKey + CAR_OWNED_POSTFIX, answer = line.answerLocKey + CAR_OWNED_POSTFIX;
    if (!LocDB::HasKey(message) || !LocDB::HasKey(answer))
    {
        LogError(fmt::format("Story item:'{}' with reward carId:{} dont have alternative locKeys: '{}' and '{}'", m_hintMeta.name,
                             line.reward.hiddenUnlockCarId, message, answer));
        return line;
    }
    line.messageLocKey = message;
    line.answerLocKey = answer;
    return line;
}

// Answers what to wait for, if the action leads somewhere.
GameEvent_GameStoryHint::Condition GameEvent_GameStoryHint::Act(const GameStoryHintAction& action) const
{
    switch (action.actionType)
    {
    case GameStoryHintActionType::GrantSoft:
        GameStoryHintActions::GrantSoftAction(action);
        return nullptr;
    case GameStoryHintActionType::EnqueueNextStoryHint:
        GameStoryManager::AddStoryHintByTag(action.actionParams);
        return nullptr;
    case GameStoryHintActionType::OpenWorldMap:
        GameStoryHintActions::OpenWorldMap();
        return IsHintOnWorldMap;
    case GameStoryHintActionType::OpenGarage:
        GameStoryHintActions::OpenGarage(ParseNumber<int>(action.actionParams).value_or(-1));
        return Garage::IsOpen;
    case GameStoryHintActionType::OpenGarageWithHiddenCar:
        if (m_hintMeta.dialog.empty())
            return nullptr;
        GameStoryHintActions::OpenGarage(m_hintMeta.dialog.back().reward.hiddenUnlockCarId);
        return Garage::IsOpen;
    default: return nullptr;
    }
}
