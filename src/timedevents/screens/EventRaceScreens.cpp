/*
 * Runs the two screens around a race of the event. The preview shows a stage as the event has it
 * now, and starts or skips it through TimedEventManager; a start that the server accepts remembers
 * the race and loads it. The result screen asks the server for the outcome, keeps the stage from
 * the answer, and fills itself from that and from RaceSummary::current. From there the player goes
 * on to the world map, or to a new preview for another try.
 */
#include "timedevents/screens/EventRaceScreens.h"
#include "audio/Audio.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/Numbers.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"
#include "persistence/Protocol.h"
#include "race/RaceSummary.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceTexts.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/TimedEventStageMetaWrapper.h"
#include "timedevents/screens/EventMoneyScreens.h"
#include "timedevents/screens/ServerWait.h"

HANDLERS(UITimedEventRacePreviewContext, HANDLER(OnRaceStartButton), HANDLER(OnRaceSkipButton));
HANDLERS(UITimedEventRaceResultContext, HANDLER(OnNextButton), HANDLER(OnRaceRestartButton), HANDLER(OnRaceSkipButton));

// Both screens share the request and the way a refusal is explained; they differ only in the step
// that follows a success.
static void SkipRace(BaseContext& screen, const TimedEventStageMeta& race, const std::function<void()>& onSkipped)
{
    const ServerWait wait(screen);
    Service<TimedEventManager>().RaceSkip(race, wait.Then([=](auto&) { onSkipped(); }), wait.Then(UITimedEventShopContext::ExplainRefusal));
}

// Before

// Where no server has answered, the message is one for the log.
static void ExplainFailedStart(const ServerError& error)
{
    const std::string why = error.restError ? error.message : LocDB::Get(Protocol::GetProtocol().whyOffline());
    UIModalWindowContext::ShowPreformattedMessage("#error_title", why, "#ui_ok");
}

void UITimedEventRacePreviewContext::OnActivate()
{
    UITimedEventInfoContext::OnActivate();
    UpdateLink();
}

void UITimedEventRacePreviewContext::Link(std::shared_ptr<TimedEventStageMetaWrapper> race)
{
    m_race = std::move(race);
    // Dropped, so that an action set for an earlier race can't run after a skip of this one.
    m_skipStageAction = {};
    UpdateLink();
}

const TimedEventStage* UITimedEventRacePreviewContext::stage() const
{
    // Looked up by id on each call and not kept, so that state and tries left are the present
    // ones. Null before Link and without an event.
    return m_race && m_timedEvent ? m_timedEvent->GetStage(m_race->stage().id) : nullptr;
}

void UITimedEventRacePreviewContext::UpdateState()
{
    UITimedEventInfoContext::UpdateState();
    Service<UpgradeService>().ResetPreview();
    if (!stage())
        return;
    const TimedEventStage& shown = *stage();
    if (const TimedEventDay* day = m_timedEvent->FindDay(shown.meta->dayNumber))
        SetTitle(LocDB::Get(day->meta->nameTag));
    m_stageDetails->Set(shown.GetStringNumber(), shown.GetStageType());
    m_stageDescription->Set(shown.GetStageType());
    m_dayNumberBadge->Set(shown.GetStringDayNumber());
    m_rewardPanel->Link(shown.GetDropReward());
    m_ticketsCostBadge->SetPrice(EventPrice::Tickets(shown.meta->raceCostTickets));
    // A stage that is not active passes 0 as its skip price, whatever its meta says.
    EventPrice::ShowSkip(*m_raceSkipCostBadge, shown.IsState(TimedEventStageState::ACTIVE) ? shown.meta->skipCostInHard : 0);
    m_stageSecondRacesPanel->Set(shown.CanRaceAsSecondRaces() ? shown.secondRacesMax() : 0, shown.secondRacesTriesLeft());
    m_stageTarget->Link(m_race->GetMeta());
    m_ratingComparision->Link(m_timedEvent->carId(), m_race->requiredRating(), m_race->ratingComparasionViewType());
}

void UITimedEventRacePreviewContext::OnRaceStartButton()
{
    // The event may have changed while the screen was open, so the stage is checked again at the
    // press. A car below the stage's rating stops here, before the sound and the request.
    if (!stage() || !stage()->AvailableByRating(m_timedEvent->GetCarRating()))
        return;
    SoundFxManager::PlayUI(SoundFxType::ToGoRace);
    // Having exactly the cost is enough: at a cost of 5, a player with 5 tickets goes on, and one
    // with 4 gets the tickets screen without a request to the server.
    if (m_timedEvent->resources.tickets < stage()->meta->raceCostTickets)
        return void(owner->SubstituteTopAndPush<UITimedEventTicketsContext>());

    const ServerWait wait(*this);
    Service<TimedEventManager>().RaceStart(*stage()->meta, wait.Then([this](auto&) { RaceStartSuccess(); }), wait.Then(ExplainFailedStart));
}

void UITimedEventRacePreviewContext::RaceStartSuccess()
{
    const TimedEvent& event = *m_race->timedEvent();
    CarSelection::SetRaceSelectedCarId(event.carId(), true);
    RaceContextData::RememberRace(m_race, event.campaignId());
    m_race->OnStartRace(event.carId());
    // Last, because it takes no arguments: the car and the race must be chosen by now.
    LoadChosenRace();
}

void UITimedEventRacePreviewContext::OnRaceSkipButton()
{
    if (stage())
        SkipRace(*this, *stage()->meta, [this] { RaceSkipSuccess(); });
}

void UITimedEventRacePreviewContext::RaceSkipSuccess()
{
    // The action is moved out of the member before it runs. So it runs once at most, and it may
    // change or close this screen without destroying the function that is being carried out.
    if (const std::function<void()> action = std::exchange(m_skipStageAction, {}))
        action();
    else
        Back();
}

// After

void UITimedEventRaceResultContext::OnActivate()
{
    UITimedEventInfoContext::OnActivate();
    UpdateLink();
    // A stage that is held means the server has answered before, so a second activation keeps the
    // result and doesn't ask for it again.
    if (m_stageMeta)                                   // back from the tickets
        return;
    owner->MakeCurrentSetupUnescapable();
    RequestFinishRaceResults();
}

void UITimedEventRaceResultContext::UpdateState()
{
    UITimedEventInfoContext::UpdateState();
    if (!m_stageMeta)
        return;
    m_restartCost->SetPrice(EventPrice::Tickets(m_stageMeta->raceCostTickets));
    EventPrice::ShowSkip(*m_skipCost, m_stageMeta->skipCostInHard);
}

void UITimedEventRaceResultContext::RequestFinishRaceResults()
{
    // The first request and the retry from the failure dialog both come this way, so a dialog left
    // open is removed, and the parts that need an answer are hidden until there is one.
    owner->UnsafeRemove<UIModalWindowContext>();
    m_rewardPanel->SetActive(false);
    m_restartButton->SetActive(false);
    m_stageDetails->SetActive(false);
    const ServerWait wait(*this);
    Service<TimedEventManager>().GetRaceFinishResults(wait.Then([this](auto& result) { OnFinishRaceResultSuccess(result); }),
                                                      wait.Then([this](auto& error) { OnFinishRaceResultFailed(error); }));
}

void UITimedEventRaceResultContext::OnFinishRaceResultSuccess(const RestTeRaceFinishResult& result)
{
    // Stored first, because UpdateState shows no prices while this is empty.
    m_stageMeta = result.stageMeta;
    m_rewardPanel->SetActive(true);
    m_stageDetails->SetActive(true);
    UpdateLink();
    m_stageDetails->Set(m_stageMeta->GetStringNumber(), RaceContextData::lastStageType());
    m_dayBadge->Set(m_stageMeta->GetStringDayNumber());
    m_verdict->SetText(LocDB::Get(result.isCompletionSuccessful ? "#race_result_won" : "#race_result_lost"));
    m_remark->SetText(RaceResultRemark());
    m_confetti->SetActive(result.isCompletionSuccessful);
    ShowScore(result.reward);

    const bool isRunning = m_timedEvent && m_timedEvent->IsState(TimedEventEventState::STARTED);
    // Another try is offered only after a loss and while the event runs: a loss with `secondTries`
    // at 0 shows the button, while a value of 1, or a win, hides it.
    m_restartButton->SetActive(isRunning && result.secondTries < 1 && !result.isCompletionSuccessful);
}

void UITimedEventRaceResultContext::ShowScore(const RestReward& stageReward)
{
    // The score has two sources: the stage's coins and gold come from the server's answer, the
    // bonuses and totals from RaceSummary::current, which must be set by now.
    const RaceSummary& race = *RaceSummary::current;
    m_stageSoftBadge->Set(FormatCash(stageReward.soft));
    m_stageHardBadge->Set(FormatCash(stageReward.hard));
    const auto times = [](int count) { return fmt::format("×{} | ", count); };
    // Each row holds a badge, the text before the amount, and the amount. Six overtakes worth 300
    // give "×6 | " and then the formatted 300; nitro and clean ride have no count, so they show
    // the amount alone.
    const struct { TextBadge& badge; std::string count; int value; } bonuses[] = {
        {*m_bonusPointsBadge,     times(race.racePointsGathered), race.racePointsValue},
        {*m_bonusOvertakeBadge,   times(race.overtakesCount),   race.overtakesValue},
        {*m_bonusOvertakeX2Badge, times(race.overtakesX2Count), race.overtakesX2Value},
        {*m_bonusDriftBadge,      FormatText(LocDB::Get("#race_result_seconds"), race.driftBonusSeconds) + " | ", race.driftBonusValue},
        {*m_bonusNitroBadge,      "",                           race.nitroBonusValue},
        {*m_bonusCleanRideBadge,  "",                           race.cleanBonusValue},
    };
    for (const auto& [badge, count, value] : bonuses)
    {
        badge.Set(count + FormatCash(value));
        // A bonus that brought nothing leaves no empty row.
        badge.SetActive(value > 0);
    }
    m_totalSoftBadge->Set(race.totalCoinsReward);
    m_totalHardBadge->Set(race.goldReward);
}

// Without an answer there is no score to show, so the dialog stands alone.
void UITimedEventRaceResultContext::OnFinishRaceResultFailed(const ServerError& error)
{
    const auto leave = [] { WorldMapRootState::OpenWorldMap(); };
    UIModalWindowContext* dialog = nullptr;
    // A refusal that the server sent is shown with its message and leads only to the world map.
    // Where no answer came, the player may ask again or quit.
    if (error.restError)
        dialog = &UIModalWindowContext::ShowPreformattedMessage("#something_went_wrong_title", error.message, "#ui_ok", {}, leave)
                      ->ShowBugReportingButton(BugReportingManager::Source::Multiplayer);
    else
        dialog = GameErrors::ShowServerInternalError("#ui_retry", "#ui_quit", [this] { RequestFinishRaceResults(); }, leave);
    // Only its buttons may close the dialog, since the screen behind it has no result to show.
    dialog->HideCrossCloseButton().SetCancelableByButtonOnly(true);
}

void UITimedEventRaceResultContext::OnNextButton()
{
    // Without the event its campaign id can't be read, so the base id of timed events takes its
    // place.
    const int campaignId = m_timedEvent ? m_timedEvent->campaignId() : CampaignsIds::TIMED_EVENT_ID_BASE;
    if (RaceContextData::lastStage)
        GameNotifyManager::Add<GameEvent_ShowRaceChainWindow>(RaceContextData::lastStageId(), campaignId, true);
    WorldMapRootState::OpenWorldMap();
}

void UITimedEventRaceResultContext::OnRaceRestartButton()
{
    SoundFxManager::PlayUI(SoundFxType::ToGoRace);
    // The stage kept from the answer is only meta, while the preview needs the event's own stage,
    // so that is looked up by id.
    const TimedEventStage* stage = m_timedEvent ? m_timedEvent->GetStage(m_stageMeta->id) : nullptr;
    if (!stage)                                        // the event is gone
        return OnNextButton();
    if (m_timedEvent->resources.tickets < m_stageMeta->raceCostTickets)
        owner->SubstituteTopAndPush<UITimedEventTicketsContext>();
    else if (const auto race = TimedEventStageMetaWrapper::Create(*stage, m_timedEvent))
    {
        UITimedEventRacePreviewContext& preview = owner->Push<UITimedEventRacePreviewContext>();
        preview.Link(race);
        // Has to follow Link, which clears the action. With it, a skip in this preview goes on to
        // the world map and not back to the lost race. It captures this screen, which must still
        // exist when the skip succeeds.
        preview.OverrideSkipStageAction([this] { OnNextButton(); });
    }
}

void UITimedEventRaceResultContext::OnRaceSkipButton()
{
    SkipRace(*this, *m_stageMeta, [this] { OnNextButton(); });
}
