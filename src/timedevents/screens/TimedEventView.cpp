// The ways of the event's rules and states to its screens.
#include "timedevents/TimedEventView.h"
#include "campaign/screens/UIMapContext.h"
#include "economy/screens/upgrades/UICarUpgradeDetailsPanel.h"
#include "timedevents/screens/EventCalendarScreens.h"
#include "timedevents/screens/EventEndScreens.h"
#include "timedevents/screens/EventGarageScreens.h"
#include "timedevents/screens/EventMoneyScreens.h"
#include "timedevents/screens/EventNotifications.h"
#include "timedevents/screens/EventRaceScreens.h"
#include "timedevents/screens/UITimedEventDayContext.h"
#include "timedevents/screens/UITimedEventNavigatorContext.h"

void TimedEventView::QueueEnterBanner(const TimedEventPtr&)
{
    GameNotifyManager::Add<GameEvent_TimedEventEnterBanner>();
}

void TimedEventView::RemoveEnterBanners()
{
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_TimedEventEnterBanner));
}

void TimedEventView::QueueDayComplete(const TimedEventPtr& event, int dayNumber, const DropReward& reward)
{
    // Removes an earlier notice of this kind, so the newest replaces it: if day 3 is still waiting
    // when day 4 is completed, only day 4 is shown.
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_TimedEventDayComplete));
    GameNotifyManager::Add<GameEvent_TimedEventDayComplete>(event, dayNumber, reward);
}

void TimedEventView::RemoveDayNotices()
{
    // Clears both kinds of day notice, the completed day and the day to be opened. The enter
    // banner is left to RemoveEnterBanners.
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_TimedEventDayComplete));
    GameNotifyManager::ClearAllEvents(typeid(GameEvent_TimedEventOpenDay));
}

template<class Screen>
static Screen& ShowInPlaceOfWorldMap(ContextOwner& screens)
{
    // The activity screen is not among the three map screens exchanged below, so it is removed
    // separately. The new screen is returned without its data, and the caller has to Link it.
    screens.UnsafeRemove<UITimedEventActivityContext>();
    return screens.SubstituteMultipleAndPush<Screen>({screenOf<UIMapBackground>, screenOf<UITopGarageRowContext>, screenOf<UIMapContext>});
}

void TimedEventView::ShowEventMap(ContextOwner& screens, const TimedEventPtr& event)
{
    ShowInPlaceOfWorldMap<UITimedEventContext>(screens).Link(event);
    GameNotifyManager::ForceUpdateEvents();            // a day may be waiting to be opened
}

void TimedEventView::ShowEntry(ContextOwner& screens, const TimedEventPtr& event)
{
    ShowInPlaceOfWorldMap<UITimedEventEntryContext>(screens).Link(event);
}

void TimedEventView::ShowGarage(ContextOwner& screens, int carId)
{
    // Pushed first but linked last: the reference is kept across the second push, so that the
    // garage screen is already up when the panel gets its car.
    UICarUpgradeDetailsPanel& parts = screens.Push<UICarUpgradeDetailsPanel>();
    screens.Push<UITimedEventGarageContext>();
    parts.Link(carId, GameSpaceType::TimedEvent);      // last, since it takes the focus
}

void TimedEventView::ShowEnded(ContextOwner& screens, const TimedEventPtr& event, const DropReward& reward,
                               const TimedEventConversion& money)
{
    screens.Push<UITimedEventEndedContext>().Link(event, reward, money);
}

void TimedEventView::ShowRacePreview(ContextOwner& screens, std::shared_ptr<TimedEventStageMetaWrapper> race)
{
    // The preview takes the place of the day screen instead of lying above it, and takes over the
    // caller's share in the race.
    screens.SubstitutePush<UITimedEventDayContext, UITimedEventRacePreviewContext>().Link(std::move(race));
}

void TimedEventView::ShowRaceResult(ContextOwner& screens)
{
    screens.Push<UITimedEventRaceResultContext>();
}

void TimedEventView::ContinueCampaign(ContextOwner& screens)
{
    // Get is used only once the map screen is known to be active. In other states the call does
    // nothing, so MapScreens::ContinueTimedEvent can pass it on without a test.
    if (screens.IsActive<UITimedEventContext>())
        screens.Get<UITimedEventContext>()->ContinueCampaign(false);
}

void TimedEventView::ClearTimedEventUI(ContextOwner& screens)
{
    // Holds every screen that the functions above push, with the upgrade panel because ShowGarage
    // opens it. A new event screen has to be added here, or it stays up when ExitFromGarage goes
    // back to the map. The three world map screens are not listed and are left as they are.
    constexpr ScreenType all[] = {
        screenOf<UITimedEventActivityContext>,    screenOf<UITimedEventContext>,          screenOf<UITimedEventDayCompleteContext>,
        screenOf<UITimedEventDayContext>,         screenOf<UITimedEventEndedContext>,     screenOf<UITimedEventEndedOfferContext>,
        screenOf<UITimedEventEnterBannerContext>, screenOf<UITimedEventEntryContext>,     screenOf<UITimedEventExchangeContext>,
        screenOf<UITimedEventGarageContext>,      screenOf<UITimedEventNavigatorContext>, screenOf<UITimedEventRacePreviewContext>,
        screenOf<UITimedEventRaceResultContext>,  screenOf<UITimedEventRewardContext>,    screenOf<UITimedEventRewardingContext>,
        screenOf<UITimedEventShopContext>,        screenOf<UITimedEventTicketsContext>,   screenOf<UICarUpgradeDetailsPanel>,
    };
    for (const ScreenType screen : all)
        screens.UnsafeRemove(screen);
}
