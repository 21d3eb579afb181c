// The event's screens for `tools/playtest screens`. The sample player plays against the game's own server, without driving.
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradePurchase.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/ui/layout/Handlers.h"
#include "race/RaceManager.h"
#include "race/RaceSummary.h"
#include "raceui/RaceStates.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/TimedEventStageMetaWrapper.h"
#include "timedevents/TimedEventView.h"
#include "timedevents/screens/EventCalendarScreens.h"
#include "timedevents/screens/EventEndScreens.h"
#include "timedevents/screens/EventGarageScreens.h"
#include "timedevents/screens/EventMoneyScreens.h"
#include "timedevents/screens/EventRaceScreens.h"
#include "timedevents/screens/ServerWait.h"
#include "timedevents/screens/UITimedEventDayContext.h"
#include "timedevents/screens/UITimedEventNavigatorContext.h"

namespace
{
// Read anew on each call, so that a sample sees the event as the manager has it after the latest
// answer.
TimedEventPtr SampleEvent() { return TimedEventManager::currentEventData(); }
// An unlocked interface is taken as the sign that the last request has been answered.
bool HasSampleAnswer() { return !GameUI::IsLocked(); }

// Waits until some state has screens, this one is active among them, and the interface is
// unlocked. The owner may be null between states, so that is waited out too. It has no time limit
// of its own.
template<class Screen>
Task AwaitSampleScreen(ScreenSample&)
{
    while (!ContextOwner::ofState() || !ContextOwner::ofState()->IsActive<Screen>() || GameUI::IsLocked())
        co_await NextFrame();
}

// The clocks of samples start on a day on which an event waits.
Task HearOfSampleEvent(ScreenSample&)
{
    WinSampleChapters(1);                              // which opens events
    co_await Until([] { return SampleEvent() != nullptr; });
    // The invitation to the waiting event would otherwise come up over the screen that a sample is
    // after. The sample of the banner queues it again.
    TimedEventView::RemoveEnterBanners();
    GlobalEventSystem<TimedEventUpdatedEvent>::Raise({&Service<TimedEventManager>().eventWrapper()});
}

Task BuySamplePart(ScreenSample&)                      // of the kind that is furthest behind
{
    TimedEventManager& manager = Service<TimedEventManager>();
    const int carId = SampleEvent()->carId();
    const auto levelOf = [carId](UpgradeName kind) { return Service<UpgradeService>().GetInstalledUpgradeLevel(carId, kind); };
    // Picks the lowest installed level, and the first kind among equals, so repeated calls go
    // round the kinds: levels 1, 0, 0 give the second kind, and once that is at 1, the third. The
    // list must not be empty.
    const UpgradeName kind = std::ranges::min(TimedEventManager::GetCurrentlyAvailableUpgrades(), {}, levelOf);
    const ServerWait wait(manager);
    // The price is that of the level after the installed one: from level 2 it asks the cost of
    // level 3.
    manager.RequestCarUpgrade(Service<UpgradeService>().GetUpgradeCost(kind, levelOf(kind) + 1, carId),
                              [=] { BuyUpgrade(carId, kind); }, wait.Then(), wait.Then());
    co_await Until(HasSampleAnswer);
}

Task WinSampleEventStage(ScreenSample& sample)
{
    constexpr int coinsForTricks = 400;
    TimedEventManager& manager = Service<TimedEventManager>();
    // A copy, because the event can change during the waits below while the stage is still needed.
    const TimedEventStageMeta stage = *SampleEvent()->GetStage(SampleEvent()->GetCurrentStageId())->meta;
    // The rating is read again after each part, and buying stops as soon as it equals the stage's
    // minimum.
    while (SampleEvent()->GetCarRating() < stage.carRatingMin)
        co_await BuySamplePart(sample);
    const ServerWait wait(manager);
    // The finish is sent from the answer to the start, since it needs the race id given there. The
    // wait is captured by value, so the callback has its own copy after this scope has moved on.
    manager.RaceStart(stage, [&manager, wait](const RestTeRaceStartResult& race)
    {
        manager.RaceFinish(race.raceId, true, coinsForTricks, 0, wait.Then(), wait.Then());
    }, wait.Then());
    co_await Until(HasSampleAnswer);
}

Task VisitSampleEvent(ScreenSample& sample, int stagesWon, bool hearsOfWonDay = false)         // ends on its map
{
    co_await HearOfSampleEvent(sample);
    WorldMapRootState::OpenTimedEvent();
    co_await AwaitSampleScreen<UITimedEventEntryContext>(sample);
    // The entry screen being up isn't taken as proof that the event runs, so its state is waited
    // for as well before a stage is played.
    co_await Until([] { return SampleEvent()->IsState(TimedEventEventState::STARTED); });
    for (int won = 0; won < stagesWon; ++won)
        co_await WinSampleEventStage(sample);
    // Won stages can complete a day, and the notice of it would cover the map. Only the sample of
    // that notice asks to keep it.
    if (!hearsOfWonDay)
        TimedEventView::RemoveDayNotices();
    // The first opening led to the entry screen; now that the event has started, the second leads
    // to its map.
    WorldMapRootState::OpenTimedEvent();
    co_await AwaitSampleScreen<UITimedEventContext>(sample);
}

Task VisitSampleDay(ScreenSample& sample, int stagesWon)
{
    co_await VisitSampleEvent(sample, stagesWon);
    // The visit ends with the map active, so Get finds it here.
    sample.Screens().Get<UITimedEventContext>()->ContinueCampaign(true);
}

// The index counts from 0 within the first day, and `at` throws beyond its end. Two stages won
// with index 1, as in the sample named Again, shows the second stage after it has been won.
Task VisitSamplePreview(ScreenSample& sample, int stagesWon, size_t stageIndex)
{
    co_await VisitSampleDay(sample, stagesWon);
    TimedEventStageMetaWrapper::Create(SampleEvent()->days.front().stages.at(stageIndex), SampleEvent())->OnSelect(sample.Screens());
}

// The summary is taken by value: callers pass a temporary and return at once, while the coroutine
// needs it many frames later.
Task ShowSampleEventResult(ScreenSample& sample, RaceSummary summary)
{
    co_await VisitSamplePreview(sample, 0, 0);
    // Pressing the real button takes the sample through the same ticket check and server request
    // as a player's start.
    CallHandler(*sample.Screens().Get<UITimedEventRacePreviewContext>(), "OnRaceStartButton");
    co_await Until([] { return States::IsCurrent<RacePlayState>(); });
    RaceGameCtx::instance->raceManager->EndRace();
    // The made-up summary goes in only now. Any earlier, the race's own ending could write over
    // it; any later, the result screen might already have read it.
    co_await Until([] { return States::IsCurrent<RaceEndState>(); });
    *RaceSummary::current = summary;
    co_await AwaitSampleScreen<UITimedEventRaceResultContext>(sample);
}

// No sample can wait for days, so the end is made up from the event's own prizes.
Task ShowSampleEnd(ScreenSample& sample, int day, int progress)
{
    co_await HearOfSampleEvent(sample);
    // A copy, so that the day and progress set below don't alter the manager's own event.
    const TimedEventPtr event = std::make_shared<TimedEvent>(*SampleEvent());
    event->currentDay = day;
    event->currentProgress = progress;
    // Full progress earns the last prize and anything less the first: 100 takes reward.back(),
    // while 25 and 75 both take reward.front().
    const RestReward& prize = progress == 100 ? event->meta->reward.back().reward : event->meta->reward.front().reward;
    TimedEventManager::AddEventEndedReward(AsDropReward(prize), &event->carProfile);
    TimedEventView::ShowEnded(sample.Screens(), event, AsDropReward(prize), {35, 2'480, 35, 2'480});
}
}

// On the world map

SCREEN_SAMPLE_TASK(UITimedEventButton, Waiting) { return HearOfSampleEvent(sample); }

SCREEN_SAMPLE_TASK(UITimedEventButton, Started)
{
    co_await VisitSampleEvent(sample, 2);
    // The visit ends on the event's map, but the button belongs to the world map.
    WorldMapRootState::OpenWorldMap();
}

SCREEN_SAMPLE_TASK(UITimedEventEnterBannerContext, Waiting)
{
    co_await HearOfSampleEvent(sample);
    // HearOfSampleEvent has just removed the banner, so it is queued afresh.
    TimedEventView::QueueEnterBanner(SampleEvent());
    co_await AwaitSampleScreen<UITimedEventEnterBannerContext>(sample);
}

SCREEN_SAMPLE_TASK(UITimedEventActivityContext, Full)
{
    co_await HearOfSampleEvent(sample);
    sample.Screens().Push<UITimedEventActivityContext>().Link(Service<TimedEventManager>().eventWrapper());
}

// An empty wrapper needs no event and thus no waiting, so this is a plain sample and not a task.
SCREEN_SAMPLE(UITimedEventActivityContext, Empty)
{
    sample.Screens().Push<UITimedEventActivityContext>().Link({});
}

// In the event

SCREEN_SAMPLE_TASK(UITimedEventEntryContext, First)
{
    co_await HearOfSampleEvent(sample);
    WorldMapRootState::OpenTimedEvent();
    co_await AwaitSampleScreen<UITimedEventEntryContext>(sample);
}

SCREEN_SAMPLE_TASK(UITimedEventEntryContext, OwnsItsCar)
{
    co_await HearOfSampleEvent(sample);
    // Marked as owned before the event opens, so that the entry screen already meets an owner.
    CarServiceManager::TrySetCarPurchased(SampleEvent()->carId(), true);
    WorldMapRootState::OpenTimedEvent();
    co_await AwaitSampleScreen<UITimedEventEntryContext>(sample);
}

SCREEN_SAMPLE_TASK(UITimedEventContext, FirstDay) { return VisitSampleEvent(sample, 2); }
// Four won stages complete the first day, as the sample of its notice also relies on, so the map
// shows the wait for the next.
SCREEN_SAMPLE_TASK(UITimedEventContext, Waiting) { return VisitSampleEvent(sample, 4); }
SCREEN_SAMPLE_TASK(UITimedEventTopPanelContext, OverTheMap) { return VisitSampleEvent(sample, 0); }
SCREEN_SAMPLE_TASK(UITimedEventDayContext, First) { return VisitSampleDay(sample, 2); }

SCREEN_SAMPLE_TASK(UITimedEventDayContext, Last)
{
    co_await VisitSampleDay(sample, 0);
    // The samples don't play as far as the last day, so the day screen that is already open is
    // linked to that day's number instead.
    sample.Screens().Get<UITimedEventDayContext>()->Link(SampleEvent(), SampleEvent()->days.back().meta->number);
}

SCREEN_SAMPLE_TASK(UITimedEventRacePreviewContext, First) { return VisitSamplePreview(sample, 0, 0); }
SCREEN_SAMPLE_TASK(UITimedEventRacePreviewContext, Again) { return VisitSamplePreview(sample, 2, 1); }
SCREEN_SAMPLE_TASK(UITimedEventRaceResultContext, Lost) { return ShowSampleEventResult(sample, {.timeSpent = 74.3f, .finishRank = 3, .whyLost = "#ui_race_lost_place"}); }

SCREEN_SAMPLE_TASK(UITimedEventRaceResultContext, Won)
{
    // The figures must agree by hand, as nothing here adds them up: 300 for overtakes, 300 for
    // drift and 40 for nitro make the 640 of bonuses, which leaves 700 of the 1340 for the rest.
    return ShowSampleEventResult(sample, {.isCompletionSuccessful = true, .timeSpent = 74.3f, .finishRank = 1, .totalCoinsReward = 1340,
                                          .bonusCoinsReward = 640, .overtakesCount = 6, .overtakesValue = 300, .driftBonusSeconds = 3,
                                          .driftBonusValue = 300, .nitroBonusValue = 40});
}

SCREEN_SAMPLE_TASK(UITimedEventRaceResultContext, AllBonuses)
{
    // Each of the six bonuses is above 0, so ShowScore hides none. 300, 200, 300, 120, 40 and 80
    // make 1040, and the total of 1740 again leaves 700.
    return ShowSampleEventResult(sample, {.isCompletionSuccessful = true, .timeSpent = 74.3f, .finishRank = 1, .totalCoinsReward = 1740,
                                          .bonusCoinsReward = 1040, .overtakesCount = 6, .overtakesValue = 300, .overtakesX2Count = 2,
                                          .overtakesX2Value = 200, .driftBonusSeconds = 3, .driftBonusValue = 300, .cleanBonusValue = 120,
                                          .nitroBonusValue = 40, .racePointsGathered = 8, .racePointsValue = 80});
}

SCREEN_SAMPLE_TASK(UITimedEventGarageContext, Parts)
{
    co_await VisitSampleEvent(sample, 1);
    WorldMapRootState::OpenTimedEventGarage();
    co_await AwaitSampleScreen<UITimedEventGarageContext>(sample);
}

SCREEN_SAMPLE_TASK(UITimedEventNavigatorContext, TooSlow)
{
    co_await VisitSampleDay(sample, 3);
    // The reason is passed in as text, so the car need not really be too slow for a stage.
    sample.Screens().Push<UITimedEventNavigatorContext>().Link(SampleEvent(), true, false, LocDB::Get("#te_not_enough_rating"));
}

SCREEN_SAMPLE_TASK(UITimedEventNavigatorContext, Empty)
{
    co_await VisitSampleEvent(sample, 0);
    sample.Screens().Push<UITimedEventNavigatorContext>().Link(SampleEvent(), false, true, LocDB::Get("#te_not_enough_cash"));
}

SCREEN_SAMPLE(UICheatTimedEventPanelContext, Empty)
{
    sample.Screens().Push<UICheatTimedEventPanelContext>();
}

// Its money

SCREEN_SAMPLE_TASK(UITimedEventTicketsContext, Low)
{
    // Three races are started and won first, and their starts are paid in tickets; the next sample
    // plays none and so shows the full count.
    co_await VisitSampleEvent(sample, 3);
    sample.Screens().Push<UITimedEventTicketsContext>();
}

SCREEN_SAMPLE_TASK(UITimedEventTicketsContext, Full)
{
    co_await VisitSampleEvent(sample, 0);
    sample.Screens().Push<UITimedEventTicketsContext>();
}

SCREEN_SAMPLE_TASK(UITimedEventExchangeContext, Some)
{
    co_await VisitSampleEvent(sample, 0);
    // Goes through Open and not a bare Push, because the screen also has to be linked to a rate
    // and an action.
    UITimedEventExchangeContext::Open(SampleEvent(), 12);
}

SCREEN_SAMPLE_TASK(UITimedEventShopContext, Gold)
{
    co_await VisitSampleEvent(sample, 0);
    // The gold here is sold for real money, so the store has to be ready before the screen is
    // filled.
    co_await Until(PurchaseService::IsStoreOk);
    sample.Screens().Push<UITimedEventShopContext>();
}

// Its rewards

SCREEN_SAMPLE_TASK(UITimedEventRewardContext, Promised)
{
    co_await VisitSampleEvent(sample, 1);
    sample.Screens().Push<UITimedEventRewardContext>().Link(SampleEvent(), true);
}

SCREEN_SAMPLE_TASK(UITimedEventRewardContext, OwnsItsCar)
{
    co_await VisitSampleEvent(sample, 1);
    // Has to come before Link, since the prizes promised depend on whether the player owns the
    // car.
    CarServiceManager::TrySetCarPurchased(SampleEvent()->carId(), true);
    sample.Screens().Push<UITimedEventRewardContext>().Link(SampleEvent(), true);
}

SCREEN_SAMPLE_TASK(UITimedEventDayCompleteContext, First)
{
    // With `true` the notice of the won day stays queued, and it opens the screen by itself once
    // the event's map is up.
    co_await VisitSampleEvent(sample, 4, true);
    co_await AwaitSampleScreen<UITimedEventDayCompleteContext>(sample);
}

SCREEN_SAMPLE_TASK(UITimedEventRewardingContext, Car)
{
    co_await HearOfSampleEvent(sample);
    // Link takes just a car and a reward, so hearing of the event is enough and it need not be
    // started.
    sample.Screens().Push<UITimedEventRewardingContext>().Link(SampleEvent()->carId(), AsDropReward(SampleEvent()->meta->reward.back().reward));
}

SCREEN_SAMPLE_TASK(UITimedEventEndedContext, Won) { return ShowSampleEnd(sample, 3, 100); }
SCREEN_SAMPLE_TASK(UITimedEventEndedContext, RunOut) { return ShowSampleEnd(sample, 1, 25); }

SCREEN_SAMPLE_TASK(UITimedEventEndedOfferContext, Car)
{
    sample.settleSeconds = 2.5f;
    sample.hasWayBack = false;                         // not without a question
    co_await ShowSampleEnd(sample, 3, 75);
    // The store is awaited before the press, so that the offer which OK on the end screen leads to
    // finds it ready.
    co_await Until(PurchaseService::IsStoreOk);
    CallHandler(*sample.Screens().Get<UITimedEventEndedContext>(), "OnOkButton");
}
